/*
 * Checks how the XML configuration of a classroom becomes Config values, settings, resources and
 * calls to the modules of a room. The first test lets the configuration arrive with a join; the
 * others hand XML straight to the reader through read(). Config is a single shared instance, so
 * values from one reading can still be there at the next, and the order of the readings within a
 * test matters.
 */
#include "tests/classroom/room/LessonTest.h"

using testing::FieldsAre;
using testing::IsSupersetOf;
using testing::Pair;

namespace {

// Counts what the room tells the module of a session.
class Probe final : public ModuleBase
{
public:
    static constexpr SessionType sessionType = SESSION_FT;
    using ModuleBase::ModuleBase;
    void SetFeature() override { ++features; }
    // Copies the data at the moment of the call, so the test can wait for it and compare it later.
    void OnLogo() override { logo = room.config.m_strLogoData; }

    int features = 0;
    std::string logo;
};

class Configuration : public LessonTest
{
protected:
    static void read(const std::string &xml, bool isUpdate = false)
    {
        // The cast reaches the reader inside the room. The routine is looked up on every call, so
        // read() also works after RoutineRelease().
        static_cast<RoomImpl &>(RoutineInstance()->GetRoom()).configReader.OnConfigUpdate(xml, isUpdate);
    }

    static auto video()
    {
        const Config &config = Config::Instance();
        return std::tuple(config.m_nMaxVideoWidth, config.m_nMaxVideoHeight, config.m_nMaxVideoFps);
    }
};

TEST_F(Configuration, ComesWithTheJoinAndReachesTheSettings)
{
    // Must be set before the play starts, because the server is given the classroom when it opens
    // it.
    classroom.configuration = R"(<conf enablefakeuser="TRUE"><name>Maths</name><hostpassword>pw</hostpassword><meeting/>
        <audio enable="True"/><video enable="TRUE" maxsize="40" maxfps="15" autofps="2"/><record automode="2"/>
        <doc maxcount="5"><record id="7">x</record><record/></doc><vote enable="true"><record>v</record></vote>
        <lod enable="true"><record codecType="2"><name>n</name><url>u</url></record></lod>
        <relay enable="false"><record><id>r</id><siteid>s</siteid></record></relay>
        <phrase><record>Hi</record><record/></phrase><ipad enable="true" multirate="true" delay="9"/>
        <telmeeting><a b="c"/></telmeeting><leavingAction>http://bye?x=1</leavingAction></conf>)";
    playAlone([&](Party &tess) {
        // The line goes in front because the first of two equal keys wins. The "&" in the name
        // shows whether it is escaped in the address at the end, where it must become %26.
        tess.ini = "UserName=T&ss\n" + tess.ini;
        ASSERT_TRUE(tess.joins());
        // A maxsize of 40 gives 640 by 480, and an autofps of 2 is told as 1. Missing elements
        // still produce settings, either empty or 0, and the empty phrase keeps its place as item
        // 1.
        EXPECT_THAT(
            tess.settings,
            IsSupersetOf({Pair("fake.user.enable", "0"), Pair("training.class.name", "Maths"),
                          Pair("host.password", "pw"), Pair("url.for.preview.of.webplayer", ""),
                          Pair("save.audio.codec", ""), Pair("max.video.width", "640"), Pair("max.video.height", "480"),
                          Pair("auto.video.fps", "1"), Pair("record.mode", "2"), Pair("phrase.item.0", "Hi"),
                          Pair("phrase.item.1", ""), Pair("hongbao.enable", "0"),
                          Pair("url.popup.before.leaving", "http://bye?x=1&userid=1001&username=T%26ss&confid=c1")}));
        const RoomBase &room = tess->GetRoom();
        const Config &config = room.config;
        // Documents have no enable attribute and chat has no element, yet both are on. The "True"
        // of audio does not switch it on.
        for (const SessionType type : {SESSION_VIDEO, SESSION_DOC, SESSION_CHAT, SESSION_VOTE})
            EXPECT_TRUE(config.IsEnabled(type)) << type;
        for (const SessionType type : {SESSION_AUDIO, SESSION_QA, SESSION_LOD, SessionType(9)})
            EXPECT_FALSE(config.IsEnabled(type)) << type;
        // The record without an id is kept under an empty key, which sorts before "7".
        EXPECT_THAT(config.DocServerSaved, testing::ElementsAre(Pair("", ""), Pair("7", "x")));
        EXPECT_THAT(config.m_lodRecords.at(0), FieldsAre("", "u", "n", "", 2));
        EXPECT_THAT(config.m_relayRecords.at(0), FieldsAre("", "r", "s", "", "", 0));
        EXPECT_EQ(room.resources.GetValue(21), 3);
        // This is the delay of the ipad element.
        EXPECT_EQ(room.resources.GetValue(28), 9);
        // The telmeeting element is kept as XML text, printed anew with indentation.
        EXPECT_EQ(room.resources.Find(27).value().extra, "<telmeeting>\n    <a b=\"c\" />\n</telmeeting>\n");
    });
}

TEST_F(Configuration, ChangesOnlyWhatMayChangeAndOutlivesTheRoutine)
{
    playAlone([&](Party &tess) {
        const Probe &probe = tess->GetRoom().module<Probe>();
        // The size 60 gives 1280 by 720.
        read("<conf><video maxsize='60' maxfps='15'/><ft maxsize='5' maxcount='6'/></conf>");
        // As an update this may change the file size but not the video size. The missing maxcount
        // leaves the 6 in place.
        read("<conf><video maxsize='20'/><ft maxsize='8'/></conf>", true);
        // The conf element is not closed, so nothing of this is taken, not even the 9.
        read("<conf><video maxsize='20'/><ft maxsize='9'/>");
        EXPECT_THAT(video(), FieldsAre(1280, 720, 15));
        // 8 from the update plus 6 from the first reading.
        EXPECT_EQ(Config::Instance().m_nFtMaxSize + Config::Instance().m_nFtMaxCount, 14);
        // One call for each of the two readings that were accepted.
        EXPECT_EQ(probe.features, 2);

        RoutineRelease();
        // Without a maxsize the picture falls to 176 by 144.
        read("<conf><video/></conf>");
        EXPECT_THAT(video(), FieldsAre(176, 144, 15));
        // Values set here win over those read afterwards: the video stays at 320 by 1 with 2
        // frames, the record mode is 1 instead of 2, and the file size is 3 instead of 9.
        tess->SetOverrideConfig(
            {.recordAuto = true, .maxVideoWidth = 320, .maxVideoHeight = 1, .maxVideoFps = 2, .ftMaxSize = 3});
        read("<conf><video maxsize='60'/><record automode='2'/><telmeeting/><ft maxsize='9'/></conf>");
        EXPECT_THAT(video(), FieldsAre(320, 1, 2));
        EXPECT_EQ(Config::Instance().GetRecordMode(), 1);
        EXPECT_EQ(Config::Instance().m_nFtMaxSize, 3);
        EXPECT_FALSE(Config::Instance().m_bTelMeeting);
    });
}

TEST_F(Configuration, FetchesItsListsAndOneLogo)
{
    playAlone([&](Party &tess) {
        const Probe &probe = tess->GetRoom().module<Probe>();
        // Answers with what follows the seven characters of "/files/", so a body tells which
        // address was fetched: "/files/songs" gives "songs".
        server->serve("/files/",
                      [](const auto &request) { return service::classroom::WebAnswer{request.path.substr(7)}; });
        const std::string at = server->url("/files/");
        read("<conf><video><logo>" + at + "first</logo></video></conf>");
        read("<conf><video><logo>" + at + "second</logo></video><music><mediaUrl>" + at
             + "songs</mediaUrl></music><cobrowse><urllistapi>" + at + "pages</urllistapi></cobrowse></conf>");
        EXPECT_TRUE(tess.hears("setting music.list.json songs"));
        EXPECT_TRUE(tess.hears("setting json.of.cobrowse.fav.urls pages"));
        // The logo arrives some time after the reading, so the test pumps events until the probe
        // has it. The logo named by the second reading must not take its place.
        EXPECT_TRUE(pumpUntil([&] { return !probe.logo.empty(); }));
        EXPECT_EQ(probe.logo, "first");
    });
}

} // namespace
