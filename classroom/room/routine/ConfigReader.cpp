/*
 * Turns the conference configuration from XML into the fields of the shared Config, and copies
 * some of them to the application's settings. OnConfigUpdate parses the text and hands its
 * elements to the Read methods; an update skips those for the lesson, the modules and the room.
 * Files named by a URL are requested through Fetch and arrive later in OnDownloadResult, which
 * stores them and, for the logo, tells the modules. Local overrides, where set, win over the
 * server's values.
 */
#include "classroom/room/routine/ConfigReader.h"

#include "classroom/net/http/HttpUrl.h"
#include "classroom/room/base/ModuleBase.h"

namespace {

// What is missing leaves the member as it is.
void take(XmlView element, const char *attribute, std::int32_t &member) { member = element.number(attribute, member); }

// Only a missing element keeps the member. Unlike the overload for numbers, this one has no
// fallback for a missing attribute in an element that is there.
void take(XmlView element, const char *attribute, bool &member)
{
    if (element)
        member = element.flag(attribute);
}

// The result tells whether the element was there, not whether it held text, so callers also act on
// an empty one.
bool take(XmlView element, std::string &member)
{
    if (element)
        member = element.text();
    return bool(element);
}

// The size is looked up by its exact code: 60 gives 1280 by 720, while an unlisted one such as 55
// is not rounded but gives 176 by 144.
std::pair<std::int32_t, std::int32_t> videoSize(std::int32_t maxsize)
{
    static const std::map<std::int32_t, std::pair<std::int32_t, std::int32_t>> sizes{
        {20, {320, 240}}, {30, {352, 288}}, {40, {640, 480}}, {50, {720, 576}}, {60, {1280, 720}}, {70, {1920, 1080}}};
    return sizes.contains(maxsize) ? sizes.at(maxsize) : std::pair(176, 144);
}

} // namespace

ConfigReader::~ConfigReader()
{
    // The next lesson fetches the logo that this one did not wait for.
    config.isLogoTaken &= !isFetchingLogo;
    // The downloads report to this object, so they are stopped before it goes; a later result
    // would reach a destroyed sink.
    for (const auto &download : {m_pMusicDownload, m_pLogoDownload, m_pFavUrlDownload})
        download->Stop();
}

void ConfigReader::OnConfigUpdate(std::string_view xml, bool isUpdate)
{
    // It holds passwords, so it is in no log.
    UC_LOG(Info, "Config::OnConfigUpdate: length=" << xml.size() << ", update=" << isUpdate << " this=" << this);
    const XmlDocument document(xml);
    const XmlView conf = document.child("conf");
    // Text that cannot be parsed, or that has no conf element, leaves the whole configuration as
    // it was.
    if (!conf) {
        UC_LOG(
            Warn,
            "Config::OnConfigUpdate: " << (document ? "have no `conf` Element!" : "parse error! " + document.error()));
        return;
    }
    take(conf.child("icon"), config.m_strIcon);
    take(conf.child("music"), "enable", config.m_bMusicEnable);
    if (take(conf.child("music").child("mediaUrl"), config.m_strMusicUrl))
        Fetch(*m_pMusicDownload, config.m_strMusicUrl);
    if (!isUpdate) {
        ReadLesson(conf);
        ReadModules(conf);
        ReadRoom(conf);
    }
    ReadPlayback(conf.child("lod"), conf.child("relay"));
    // The module is told once, after both elements are read, because they share one enable flag
    // and each fills a list of its own.
    if (isUpdate && (conf.child("lod") || conf.child("relay")))
        RenewFeature(SESSION_LOD);
    ReadSharing(conf.child("as"), conf.child("ft"));
    ReadExtras(conf);
}

void ConfigReader::ReadLesson(XmlView conf)
{
    // A switch changes only if its attribute is given, and only the exact text "true" turns it on;
    // "1" or "True" turns it off.
    for (const auto &[name, member] : {std::pair{"enablefakeuser", &Config::m_bFakeUser},
                                       {"defaultPushWebUsercount", &Config::m_bPushWebUserCount},
                                       {"defaultPushWebUserList", &Config::m_bPushWebUserList}})
        if (conf.has(name))
            config.*member = conf.attribute(name) == "true";
    if (conf.has("enablefakeuser"))
        sinks.SettingSaveNumber("fake.user.enable", config.m_bFakeUser);
    if (take(conf.child("name"), config.m_strConfName))
        sinks.SettingSaveString("training.class.name", config.m_strConfName);
    if (take(conf.child("hostpassword"), config.m_strHostPassword))
        sinks.SettingSaveString("host.password", config.m_strHostPassword);
    // These four are read without the old value as a fallback, so a time element that lacks one of
    // the attributes still overwrites its member.
    if (const XmlView time = conf.child("time")) {
        config.m_nBeginTime = time.number("begin");
        config.m_nEndTime = time.number("end");
        config.m_nEndAlertTimes = time.number("endAlertTimes");
        config.m_nEndAlertInterval = time.number("endAlertInterval");
    }
    if (const XmlView meeting = conf.child("meeting")) {
        take(meeting.child("number"), config.m_strMeetingNumber);
        take(meeting.child("password"), config.m_strMeetingPassword);
        take(meeting.child("url"), config.m_strMeetingUrl);
        // This is saved even when the url element is missing; the setting then gets the address
        // that the member already held.
        sinks.SettingSaveString("url.for.preview.of.webplayer", config.m_strMeetingUrl);
    }
    if (take(conf.child("infoTabUrl"), config.m_strEventUrl))
        sinks.SettingSaveString("event.url", config.m_strEventUrl);
}

void ConfigReader::ReadRoom(XmlView conf)
{
    const XmlView ipad = conf.child("ipad");
    // The bits are only ever added: enable gives 1, multirate 2, both together 3. A flag that is
    // off does not clear a bit set before.
    config.m_dwIpadFlags |= (ipad.flag("enable") ? 1 : 0) | (ipad.flag("multirate") ? 2 : 0);
    take(ipad, "delay", config.m_nIpadDelay);
    if (const XmlView record = conf.child("record"))
        ReadRecord(record);
    if (const XmlView broadcast = conf.child("broadcast")) {
        config.m_bBroadcastEnable = broadcast.flag("enable");
        config.m_bBroadcastAuto = broadcast.number("automode") == 1;
        take(broadcast, "longDelay", config.m_nLongDelay);
        take(broadcast.child("textcast"), "immediate", config.m_bTextcastImmediate);
    }
    const XmlView telephone = conf.child("telmeeting");
    // The override can only switch the telephone off: without the element it stays off whatever
    // the override says. The XML below is kept in either case.
    config.m_bTelMeeting = telephone && (!config.m_pOverride || config.m_pOverride->telMeeting);
    if (telephone)
        config.m_strTelMeetingXml = telephone.print();
    if (const XmlView privileges = conf.child("globalpriviledge"))
        config.m_strGlobalPrivilegeXml = privileges.print();
}

void ConfigReader::ReadModules(XmlView conf)
{
    if (const XmlView doc = conf.child("doc")) {
        config.m_bDocEnable = doc.flag("enable");
        take(doc, "maxcount", config.m_nDocMaxCount);
        // The map is emptied first, so that no document of an earlier configuration stays. Of two
        // records with the same id, the last one counts.
        config.DocServerSaved.clear();
        for (const XmlView record : doc.children("record"))
            config.DocServerSaved[record.attribute("id")] = record.text();
    }
    if (const XmlView audio = conf.child("audio")) {
        config.m_bAudioEnable = audio.flag("enable");
        take(audio, "codec", config.m_nAudioCodec);
        sinks.SettingSaveString("save.audio.codec", audio.attribute("codec"));
    }
    if (const XmlView video = conf.child("video"))
        ReadVideo(video);
    const XmlView qa = conf.child("qa");
    take(qa, "enable", config.m_bQaEnable);
    take(qa, "mininterval", config.m_nQaMinInterval);
    take(qa.child("pushUrl"), config.m_strQaPushUrl);
    if (const XmlView vote = conf.child("vote")) {
        config.m_bVoteEnable = vote.flag("enable");
        config.m_voteRecords.clear();
        for (const XmlView record : vote.children("record"))
            config.m_voteRecords.push_back(record.text());
    }
    // Unlike the modules above, the chat is read without asking whether its element is there, so
    // both members are written each time this method runs.
    config.m_bChatEnable = conf.child("chat").flag("enable");
    config.m_bDisableAttendeePrivate = conf.child("chat").flag("disableAttendeePrivate");
    sinks.SettingSaveNumber("chat.disable.attendee.private", config.m_bDisableAttendeePrivate);
}

void ConfigReader::ReadVideo(XmlView video)
{
    config.m_bVideoEnable = video.flag("enable");
    take(video, "maxcount", config.m_nVideoMaxCount);
    take(video, "algorithm", config.m_nVideoAlgorithm);
    take(video, "maxfps", config.m_nMaxVideoFps);
    config.m_bAutoFps = video.number("autofps") != 0;
    std::tie(config.m_nMaxVideoWidth, config.m_nMaxVideoHeight) = videoSize(video.number("maxsize"));
    // The override comes after the server's values and before the settings are saved, so that
    // Config and the settings agree. It replaces size and frame rate; the maximum count and the
    // algorithm remain the server's.
    if (const auto &own = config.m_pOverride) {
        config.m_nMaxVideoWidth = own->maxVideoWidth;
        config.m_nMaxVideoHeight = own->maxVideoHeight;
        config.m_nMaxVideoFps = own->maxVideoFps;
        config.m_bAutoFps = own->autoFps;
    }
    sinks.SettingSaveNumber("max.video.width", config.m_nMaxVideoWidth);
    sinks.SettingSaveNumber("max.video.height", config.m_nMaxVideoHeight);
    sinks.SettingSaveNumber("max.video.fps", config.m_nMaxVideoFps);
    sinks.SettingSaveNumber("auto.video.fps", config.m_bAutoFps);
    ReadLogo(video.child("logo"));
}

void ConfigReader::ReadLogo(XmlView logo)
{
    take(logo, "width", config.m_nLogoWidth);
    take(logo, "height", config.m_nLogoHeight);
    // The order of the conditions matters: an empty text must not set isLogoTaken, or a logo named
    // later would not be fetched. Once it is set, further configurations start no second download.
    // isFetchingLogo remembers that the result is still due, which the destructor needs to know.
    if (!logo.text().empty() && !std::exchange(config.isLogoTaken, true))
        isFetchingLogo = Fetch(*m_pLogoDownload, logo.text());
}

void ConfigReader::ReadRecord(XmlView record)
{
    const std::int32_t mode = record.number("automode");
    config.m_bRecordEnable = record.flag("enable");
    // Mode 1 records from the start and mode 2 along with the broadcast. An override decides the
    // first alone, so with mode 2 and an override that is on, both are true.
    config.m_bRecordAuto = config.m_pOverride ? config.m_pOverride->recordAuto : mode == 1;
    config.m_bRecordWithBroadcast = mode == 2;
    sinks.SettingSaveNumber("record.mode", config.GetRecordMode());
    config.m_bStopActionEnable = record.child("stopAction").flag("enable");
    take(record.child("stopAction"), config.m_strStopAction);
}

void ConfigReader::ReadPlayback(XmlView lod, XmlView relay)
{
    take(lod, "enable", config.m_bLodEnable);
    // Both elements write the same flag and relay comes last: if lod says on and relay says off,
    // playback is off.
    take(relay, "enable", config.m_bLodEnable);
    // A list is emptied only when its element is there. An update without it keeps the old
    // records, since the loop then has nothing to add.
    if (lod)
        config.m_lodRecords.clear();
    for (const XmlView record : lod.children("record"))
        config.m_lodRecords.push_back({.url = record.child("url").text(),
                                       .name = record.child("name").text(),
                                       .desc = record.child("desc").text(),
                                       .codecType = record.number("codecType")});
    if (relay)
        config.m_relayRecords.clear();
    for (const XmlView record : relay.children("record"))
        config.m_relayRecords.push_back({.confId = record.child("id").text(),
                                         .siteId = record.child("siteid").text(),
                                         .name = record.child("name").text(),
                                         .serviceType = record.child("servicetype").text(),
                                         .codecType = record.number("codecType")});
}

void ConfigReader::ReadSharing(XmlView as, XmlView ft)
{
    if (as) {
        config.m_bAsEnable = as.flag("enable");
        config.m_bAsDoubleStream = as.flag("doublestream");
        config.m_bAsAutoScale = as.flag("autoscale");
        take(as, "maxfps", config.m_nAsMaxFps);
        sinks.SettingSaveNumber("as.enable.doublestream", config.m_bAsDoubleStream);
        // The module is told last, when all the fields of its element are in place, because this
        // call makes it take them over.
        RenewFeature(SESSION_AS);
    }
    if (ft) {
        const auto &own = config.m_pOverride;
        config.m_bFtEnable = ft.flag("enable");
        // Without an override, a missing limit keeps its present value; with one, the server's two
        // limits are ignored.
        config.m_nFtMaxSize = own ? own->ftMaxSize : ft.number("maxsize", config.m_nFtMaxSize);
        config.m_nFtMaxCount = own ? own->ftMaxCount : ft.number("maxcount", config.m_nFtMaxCount);
        RenewFeature(SESSION_FT);
    }
}

void ConfigReader::ReadExtras(XmlView conf)
{
    // The phrases are numbered from 0 in the order of the document: three records are saved as
    // phrase.item.0 to phrase.item.2.
    int number = 0;
    for (const XmlView record : conf.child("phrase").children("record"))
        sinks.SettingSaveString("phrase.item." + std::to_string(number++), record.text());
    take(conf.child("cobrowse"), "enable", config.m_bCobrowseEnable);
    if (const XmlView list = conf.child("cobrowse").child("urllistapi"))
        Fetch(*m_pFavUrlDownload, list.text());
    // The member keeps the address as the server gave it; only the setting gets the one made from
    // it.
    if (take(conf.child("leavingAction"), config.m_strLeavingUrl))
        sinks.SettingSaveString("url.popup.before.leaving", config.MakeLeavingUrl(config.m_strLeavingUrl));
    take(conf.child("hongbao"), "enable", config.m_bHongbaoEnable);
    take(conf.child("hongbao").child("api"), config.m_strHongbaoApi);
    sinks.SettingSaveNumber("hongbao.enable", config.m_bHongbaoEnable);
}

// A module that is made later reads the configuration when it starts.
void ConfigReader::RenewFeature(SessionType type) const
{
    if (ModuleBase *const module = room.FindModule(type))
        module->SetFeature();
}

bool ConfigReader::Fetch(IHttpGetFile &download, const std::string &url)
{
    // Each download object serves one request at a time, so the former one is stopped before Init.
    // An empty address therefore ends a running download and starts none, and the result is false.
    download.Stop();
    return !url.empty() && download.Init(url, *this) == UC_OK;
}

void ConfigReader::OnDownloadResult(int result, IHttpGetFile &download)
{
    // This stands ahead of the check for failure because a failed logo is no longer awaited
    // either. For the other two downloads the comparison is true and leaves the flag alone.
    isFetchingLogo &= &download != m_pLogoDownload.get();
    if (result != UC_OK) {
        UC_LOG(Warn, "Config::OnDownloadResult: result=" << result << ", url=" << MaskUrl(download.GetUrl()));
        return;
    }
    const std::string content = download.GetData().FlattenPackage();
    // The sender is known by its address. There are three downloads, so what is neither the music
    // nor the favourites is the logo.
    if (&download == m_pMusicDownload.get()) {
        sinks.SettingSaveString("music.list.json", content);
    } else if (&download == m_pFavUrlDownload.get()) {
        config.m_strCobrowseFavUrls = content;
        sinks.SettingSaveString("json.of.cobrowse.fav.urls", content);
    } else {
        // The data must be in Config before the modules are told, so that it is there for them in
        // OnLogo.
        config.m_strLogoData = content;
        room.ForEachModule(&ModuleBase::OnLogo);
    }
}
