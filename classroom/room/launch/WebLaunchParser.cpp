#include "classroom/room/launch/WebLaunchParser.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/http/HttpUrl.h"
#include "classroom/room/base/XmlMessage.h"
#include "classroom/room/launch/IniReader.h"

// Codes, replies and INI texts admit to a lesson or hold its passwords, so they are in no log.

namespace {

constexpr const char *messageId = "1", *anyError = "Error!";

} // namespace

bool WebLaunchParser::ParseWithLaunchCode(const std::string &code)
{
    const auto event = DecodeLaunchCode(code);
    UC_LOG(Info, "WebLaunchParser::ParseWithLaunchCode: webapi=" << (event ? MaskUrl(event->api) : "none"));
    if (!event)
        return false;
    sinks.SettingSaveNumber("site.id", std::int32_t(LeadingNumber(event->siteId)));
    sinks.SettingSaveString("training.class.id", event->eventId);
    sinks.SettingSaveString("training.user.my.id", event->userId);
    return Ask(*event);
}

bool WebLaunchParser::ParseWithLaunchParam(const std::string &api, std::uint64_t siteId, const std::string &eventId,
                                           std::uint64_t userId)
{
    UC_LOG(Info, "WebLaunchParser::ParseWithLaunchParam: webapi=" << MaskUrl(api) << " this=" << this);
    return Ask({api, eventId, std::to_string(userId), std::to_string(siteId)});
}

bool WebLaunchParser::Ask(const LaunchCode &event)
{
    Stop();
    const std::string request = R"(<?xml version="1.0" encoding="UTF-8"?><getEventParam><eventId>)"
        + EscapeXml(event.eventId) + "</eventId><userId>" + EscapeXml(event.userId) + "</userId><siteId>"
        + EscapeXml(event.siteId) + "</siteId></getEventParam>";
    return m_pWebService->Init(event.api, this, {.keepFailed = true}) == UC_OK
        && m_pWebService->PostMessage(messageId, request, true) == UC_OK;
}

void WebLaunchParser::Stop()
{
    m_pWebService->CancelMessage(messageId);
    m_pIniDownload->Stop();
}

void WebLaunchParser::OnPostMessageResult(int result, const std::string &id, const std::string &reply)
{
    UC_LOG(Info, "WebLaunchParser::OnPostMessageResult: nResult=" << result << ",strMsgID=" << id << " this=" << this);
    const XmlDocument document(reply);
    const XmlView response = document.child("getEventParamResponse");
    if (result != WEB_OK || !response.child("result"))
        return OnWebLaunch(false, anyError);
    if (response.child("result").text() != "ok")
        return OnWebLaunch(false, response.child("reason") ? response.child("reason").text() : anyError);
    m_strLaunchIni = Base64Decode(response.child("param").text());
    const std::string iniUrl = response.child("iniUrl").text();
    UC_LOG(Info, "WebLaunchParser::OnPostMessageResult: iniUrl=" << MaskUrl(iniUrl) << " this=" << this);
    if (m_strLaunchIni.empty() || iniUrl.empty() || m_pIniDownload->Init(iniUrl, *this) != UC_OK)
        OnWebLaunch(false, anyError);
}

void WebLaunchParser::OnDownloadResult(int result, IHttpGetFile &download)
{
    if (result == UC_OK)
        CheckVersion(download.GetData().FlattenPackage());
    else
        OnWebLaunch(false, anyError);
}

void WebLaunchParser::CheckVersion(std::string_view versionFile)
{
    IniReader ini(versionFile);
    ini.section = IsPhone() ? "iOSPhone" : "iOS";
    const std::string own = sinks.SettingQuery("app.version");
    const std::string range = ini.GetString("VersionRange"), file = ini.GetString("File1");
    UC_LOG(Info,
           "WebLaunchParser::OnDownloadResult: AppVersion=" << own << ", VersionRange=" << range
                                                            << ", File1=" << MaskUrl(file));
    if (own.empty())
        return OnWebLaunch(false, "WebLaunchParser::OnDownloadResult: application's current version not set!");
    const std::size_t comma = range.find(',');
    if (range.empty() || file.empty()) {
        UC_LOG(Warn, "WebLaunchParser::OnDownloadResult: server need deploy app's VersionRange & File1 !");
    } else if (comma == range.npos) {
        return OnWebLaunch(false, anyError);
    } else if (ReadVersion(own) < ReadVersion(range.substr(0, comma))
               || ReadVersion(own) > ReadVersion(range.substr(comma + 1))) {
        UC_LOG(Warn, "RtRoutineImpl::NotifyUpgrade, url=" << MaskUrl(file) << " this=" << this);
        return sinks.Tell(&IRoomEvent::OnUpgradeNotify, file);
    }
    ParseWithINI(std::exchange(m_strLaunchIni, {}));
}

bool WebLaunchParser::ParseWithINI(const std::string &text)
{
    UC_LOG(Info, "WebLaunchParser::ParseWithINI: length=" << text.size() << " this=" << this);
    Stop();
    ReadLaunchIni(text, IsPhone(), config);
    sinks.SettingSaveString("event.url", config.m_strEventUrl);
    OnWebLaunch(true, "ok");
    return true;
}

void WebLaunchParser::OnWebLaunch(bool success, const std::string &reason)
{
    UC_LOG(Info, "RoomImpl::OnWebLaunch: Success=" << success << ", reason=" << reason << " this=" << this);
    if (success)
        SaveSettings();
    sinks.Tell(&IRoomEvent::OnRoomConnect, success);
}

void WebLaunchParser::SaveSettings()
{
    sinks.SettingSaveNumber("site.id", std::int32_t(config.m_llOwnerSiteID));
    sinks.SettingSaveNumber("site.branding", config.m_nBranding);
    sinks.SettingSaveString("training.class.name", config.m_strConfName);
    sinks.SettingSaveString("training.class.id", config.m_strConfID);
    sinks.SettingSaveNumber("training.class.type", config.m_nClassType);
    sinks.SettingSaveString("training.user.my.name", config.m_myInfo.name);
    sinks.SettingSaveString("training.user.my.id", std::to_string(config.m_myInfo.m_dwUserID));
    sinks.SettingSaveString("class.info.web.url", config.m_strEventUrl);
    sinks.SettingSaveString("web.api.url", config.m_strWebApiUrl);
    sinks.SettingSaveString("diagnose.upload.url", config.m_strDiagnoseUploadUrl);
    sinks.SettingSaveString("lod.plugin.url", config.m_strLodPluginUrl);
    sinks.SettingSaveNumber("training.user.my.role", config.m_myInfo.role);
    sinks.SettingSaveNumber("chat.disable.attendee.private", config.m_bDisableAttendeePrivate);
    if (!config.m_strLeavingUrl.empty())
        sinks.SettingSaveString("url.popup.before.leaving", config.MakeLeavingUrl(config.m_strLeavingUrl));
    sinks.SettingSaveNumber("record.mode", config.GetRecordMode());
}
