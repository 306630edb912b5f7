#include "classroom/base/TextUtils.h"
#include "classroom/room/documents/docPayloads.h"
#include "tests/classroom/room/modules/ModuleTest.h"
#include "tests/classroom/support/FakeClock.h"

using namespace std::string_literals;

namespace {

using Stroke = RtAnnoFreepenEx;

RtAnno stroke(Stroke::Step step, std::vector<tagPOINT> points) { return Stroke{{{0, 1, 0}, points, 0xFF, 2}, step}; }

TEST(DocumentPayloads, AreAsPeersKnowThem)
{
    const RtAnnoBase head{1, 2, 3, 4};
    const RtAnnoShape shape{head, {5, 6, 7, 8}, 9, 10};
    const std::string common = "0100000000000000020000000300000004000000", corners = "05000000060000000700000008000000";
    const std::pair<RtAnno, std::string> cases[] = {
        {RtAnnoCleaner{head, 9},
         "010108"
         "0100000000000000"
         "0900000000000000"
         "0200000003000000"},
        {RtAnnoFreepen{head, {{5, 6}}, 0xAA112233, 7},
         "010308" + common
             + "33221101"
               "07"
               "01000000"
               "0500000006000000"},
        {RtAnnoText{head, 9, 10, {5, 6, 7, 8}, "A"}, "010408" + common + "090000000a" + corners + "010041"},
        {RtAnnoCircle{shape}, "010508" + common + corners + "090000000a"},
        {RtAnnoRect{shape}, "010608" + common + corners + "090000000a"},
        {RtAnnoLine{shape}, "010708" + common + corners + "090000000a"},
        {RtAnnoLineEx{{shape}, 2}, "010808" + common + corners + "090000000a02"},
        {RtAnnoPointerEx{{head, {5, 6}}, 1}, "010908" + common + "050000000600000001"},
        {Stroke{{head, {}, 0x112233, 7, true}, 3},
         "010a08" + common
             + "33221100"
               "07"
               "00000000"
               "03"},
    };
    for (const auto &[anno, hex] : cases) {
        EXPECT_EQ(HexString(EncodeAnno(anno)), hex);
        EXPECT_EQ(HexString(EncodeAnno(DecodeAnno(EncodeAnno(anno)).value())), hex);
    }
    EXPECT_FALSE(DecodeAnno(EncodeAnno(RtAnnoPointer{})));
    const std::string boastful = EncodeAnno(RtAnnoFreepen{}).substr(0, 28)
        + "\xFF\xFF\xFF\x7F"
          "12345678";
    EXPECT_EQ(std::get<RtAnnoFreepen>(DecodeAnno(boastful).value()).points.size(), 1u);

    const std::string document = EncodeDocument({{{5, "5", 24, 6, 7, "r", "f", "t", "c", "a", 8}}, 1, 2, "n", 3, true});
    EXPECT_EQ(HexString(document),
              "010102"
              "01000000"
              "02000000"
              "0100"
              "01006e"
              "0300000000000000"
              "01000000"
              "01"
              "010202"
              "00000000"
              "010035"
              "00000000"
              "18"
              "0600"
              "0700"
              "05000000"
              "010072"
              "0100000066"
              "0100000074"
              "010063"
              "0100000061"
              "08000000");
    EXPECT_EQ(EncodeDocument(DecodeDocument(document).value()), document);
    for (std::size_t length = 0; length < document.size(); ++length)
        EXPECT_FALSE(DecodeDocument(document.substr(0, length))) << length;
}

TEST(Drawing, ThinsPointsAndPointersAndGivesEachItsOwnId)
{
    FakeClock clock;
    DocumentList documents;
    const std::list<RtAnno> &page = documents.Add({.pages = {{}}, .docID = 1})->pages[0].annos;
    std::vector<RtAnno> sent;
    AnnoSender pen(documents, [&](const RtAnno &anno) {
        sent.push_back(anno);
        return true;
    });
    const auto draws = [&](RtAnno anno) { return pen.Draw(anno); };

    EXPECT_FALSE(draws(stroke(Stroke::Continues, {{9, 9}})) || draws(stroke(Stroke::Begins, {})));
    EXPECT_TRUE(draws(stroke(Stroke::Begins, {{0, 0}})));
    EXPECT_FALSE(draws(stroke(Stroke::Continues, {{2, 1}})));
    for (int point = 1; point <= 17; ++point) {
        EXPECT_TRUE(draws(stroke(Stroke::Continues, {{2 * point, 2 * point}})));
        EXPECT_EQ(sent.size(), point < 16 ? 1u : 2u);
    }
    EXPECT_TRUE(draws(stroke(Stroke::Ends, {{INT32_MIN, 0}})));
    EXPECT_EQ(sent.size(), 4u);
    EXPECT_EQ(std::get<Stroke>(page.back()).points.size(), 19u);
    EXPECT_EQ(std::get<Stroke>(page.back()).stepType, Stroke::Finished);

    const RtAnnoPointerEx pointer{{{0, 1, 0}}};
    EXPECT_TRUE(draws(RtAnnoRect{{{0, 1, 0}}}) && draws(RtAnnoRect{{{0, 1, 0}}}) && draws(pointer));
    clock.advance(50ms);
    EXPECT_FALSE(draws(pointer));
    clock.advance(1ms);
    EXPECT_TRUE(draws(pointer));
    EXPECT_EQ(page.size(), 4u);
}

using Documents = ModuleTest;

TEST_F(Documents, ArePublishedTurnedDrawnOnAndClosed)
{
    playReady(
        [&](Party &tess) {
            const std::uint32_t id = publish(tess, 9);
            EXPECT_TRUE(tess.hearsAll({"open sums.ppt 1001 9", "slide 8 1008 title"}));
            EXPECT_TRUE(tess->DocGotoPage(id, 8, true) && tess->DocGotoAnimation(id, 8, 2, true));
            RtAnno circle = RtAnnoCircle{};
            EXPECT_TRUE(tess->DocAddAnno(id, 8, circle) && tess->DocAddAnno(id, 8, stroke(Stroke::Begins, {{0, 0}})));
            EXPECT_TRUE(tess->DocAddAnno(id, 8, stroke(Stroke::Continues, {{9, 9}, {20, 20}})));
            EXPECT_TRUE(tess->DocAddAnno(id, 8, stroke(Stroke::Ends, {{30, 30}})));
            EXPECT_FALSE(tess->DocAddAnno(id, 9, RtAnnoLine{}) || tess->DocClose(id + 99, false));
            EXPECT_TRUE(tess->DocRemoveAnno(id, 8, HeadOf(circle).annoID) && tess.hears("erased 8 1"));
            EXPECT_TRUE(tess->DocSaveToServer(id) && tess.hears("saved 1 1"));
            EXPECT_TRUE(tess->DocPostUserMessage("hi", true) && hasSent("\1\x08\2\xE9\3\0\0\0\0\0\0\4\0Tess\2\0hi"s));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->DocRemoveAllAnno(id, 8) && tess->DocGotoPage(id, 7, false)
                        && tess->DocGotoPage(id, 8, true));
            EXPECT_TRUE(tess->DocGotoPage(id, -1, true) && hasSent("\1\3\2\2"s));
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->DocClose(id, false) && tess.hears("closed"));
        },
        [&](Party &ann) {
            ASSERT_TRUE(ann.hearsAll({"open sums.ppt 1001 9", "slide 0 1000 title", "page 8 0", "slide 8 1008 title",
                                      "page 8 2", "anno 8 5", "stroke 8 1 1", "stroke 8 2 2", "stroke 8 3 1",
                                      "erased 8 1", "saved 1 0"}));
            const RtPage &page = ann->DocGetCurrentDoc()->pages.at(8);
            ASSERT_EQ(page.annos.size(), 1u);
            RtAnno own = RtAnnoCircle{};
            EXPECT_TRUE(ann->DocAddAnno(notes.doc, 8, own) && page.annos.size() == 2);
            EXPECT_TRUE(ann->DocRemoveAnno(notes.doc, 8, HeadOf(own).annoID) && ann.hears("erased 8 1"));
            ASSERT_EQ(page.annos.size(), 1u);
            EXPECT_EQ(std::get<Stroke>(page.annos.front()).points.size(), 4u);
            ASSERT_TRUE(ann.meet() && ann.hearsAll({"erased 8 0", "page 8 0", "page 0 0"}));
            EXPECT_TRUE(page.annos.empty());
            EXPECT_EQ(ann.count("page *"), 0u);
            ASSERT_TRUE(ann.meet() && ann.hears("closed"));
            EXPECT_EQ(ann->DocGetCurrentDoc(), nullptr);
        });
}

TEST_F(Documents, ThatTheServerHasSavedAreListedInTheSession)
{
    classroom.configuration = "<conf><doc><record id='7'>sums</record></doc></conf>";
    playAlone([&](Party &tess) {
        using Request = CUcSvrSessUpdateResourceRqst;
        ASSERT_TRUE(tess.joins() && pumpUntil([&] { return server->count(Request::type) > 0; }));
        const ResourceItem record = server->last<Request>().updates.at(0).resource;
        EXPECT_EQ(std::tuple(record.type, record.description, record.extra), std::tuple(25, "7", "sums"));
    });
}

TEST_F(Documents, WaitForASessionUnlessTheyCanNeverBeSent)
{
    playAlone([&](Party &tess) {
        EXPECT_EQ(tess->DocOpen("early"), nullptr);
        ASSERT_TRUE(enters(tess));
        publish(tess, 1);
        const auto open = [&](const std::string &comment) {
            const std::uint32_t id = tess->DocOpen("late")->docID;
            EXPECT_EQ(tess->DocOpen("second"), nullptr);
            EXPECT_FALSE(tess->DocTranslateData(id + 1, 0, 1, 1, 24, "", "", "", "", "x"));
            EXPECT_TRUE(tess->DocTranslateData(id, 0, 1, 1, 24, "", "", "", comment, "x"));
            return id;
        };
        ASSERT_TRUE(tess->DocSaveToServer(notes.doc) && tess.hears("saved 1 1")); // all handles have come
        EXPECT_TRUE(tess->DocTranslateEnd(open(""), false));
        EXPECT_FALSE(tess->DocTranslateEnd(open(std::string(40'000, 'c')), true));

        tess.whenHeard = [&](const std::string &line) {
            if (line != "reconnecting")
                return;
            EXPECT_TRUE(tess->DocTranslateEnd(open(""), true));
            EXPECT_FALSE(tess->DocAddAnno(notes.doc, 0, RtAnnoLine{}) || tess->DocRemoveAllAnno(notes.doc, 0));
        };
        server->cut("c1", organizer, ClassroomServer::CommandLink);
        ASSERT_TRUE(comesBack(tess));
        EXPECT_EQ(tess.count("open late 1001 1"), 1u);
        EXPECT_NE(tess->DocOpen("next"), nullptr);
        tess.whenHeard = nullptr;
    });
}

} // namespace
