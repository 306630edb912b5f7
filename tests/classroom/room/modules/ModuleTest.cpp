#include "tests/classroom/room/modules/ModuleTest.h"

void ModuleNotes::attach(Party &to)
{
    party = &to;
    to->SetChatEvent(this);
    to->SetDocEvent(this);
    to->SetQaEvent(this);
    to->SetVoteEvent(this);
    to->SetFtEvent(this);
}

void ModuleNotes::OnDocAnnoAdd(Id, Id page, const RtAnno &anno)
{
    if (const auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno))
        party->note("stroke", page, int(stroke->stepType), stroke->points.size());
    else
        party->note("anno", page, TypeOf(anno));
}

void ModuleNotes::OnCardPublishResult(CardType type, Id total, const std::vector<CardItemResult> &items)
{
    std::string counts;
    for (const CardItemResult &item : items)
        counts += std::to_string(item.count) + (item.isCorrect ? '+' : '-');
    party->note("card result", type, total, counts);
}

namespace {

Party::Result isReady(Party &party)
{
    EXPECT_TRUE(pumpUntil([&] { return party->GetRoom().module<ModuleBC>().IsReady(); })); // it does not tell
    return party.hearsAll({"ready chat 1", "ready documents 1", "ready questions 1", "ready votes 1", "ready files 1"});
}

struct Opened : ModuleBase {
    using ModuleBase::m_defChan4All, ModuleBase::SendData;
};

} // namespace

Party::Result ModuleTest::enters(Party &party)
{
    notes.attach(party);
    const Party::Result isIn = party.joins();
    return isIn ? isReady(party) : isIn;
}

Party::Result ModuleTest::comesBack(Party &party)
{
    const Party::Result isIn = party.rejoins("joined 0 *");
    return isIn ? isReady(party) : isIn;
}

void ModuleTest::playReady(const Script &ofOrganizer, const Script &ofAttendee)
{
    const auto ready = [this](const Script &script, UserId other) {
        return [=, this](Party &party) {
            ASSERT_TRUE(enters(party));
            ASSERT_TRUE(party.hears("user " + std::to_string(other) + " *"));
            ASSERT_TRUE(settles(party) && party.meet());
            party.forget();
            ASSERT_TRUE(party.meet());
            script(party);
        };
    };
    play(ready(ofOrganizer, attendee), ready(ofAttendee, organizer));
}

std::uint32_t ModuleTest::publish(Party &party, std::uint32_t pages)
{
    const RtDocument *document = nullptr;
    if (!pumpUntil([&] { return (document = party->DocOpen("lessons/sums.ppt")) != nullptr; }))
        return 0;
    const std::uint32_t id = document->docID;
    EXPECT_TRUE(party->DocTranslateBegin(id));
    for (std::uint32_t page = 0; page < pages; ++page)
        EXPECT_TRUE(
            party->DocTranslateData(id, page, 800, 600, 24, "title", "", "", "", std::string(1000 + page, 'x')));
    EXPECT_TRUE(party->DocTranslateEnd(id, true));
    return id;
}

CVoteGroup ModuleTest::quiz()
{
    return {.id = "g",
            .theme = "sums",
            .questions = {{.score = 5,
                           .id = "q",
                           .content = "1+1",
                           .type = "single",
                           .items = {{.id = "a", .content = "1"}, {.isCorrect = true, .id = "b", .content = "2"}}},
                          {.id = "t", .content = "why", .type = "text"}}};
}

void ModuleTest::send(Party &party, SessionType type, std::string_view payload, std::uint32_t flags)
{
    ModuleBase &module = *party->GetRoom().FindModule(type);
    EXPECT_EQ((module.*&Opened::SendData)(module.*&Opened::m_defChan4All, flags, payload, false), UC_OK);
}

void ModuleTest::receive(Party &party, SessionType type, std::string_view payload, UserId sender, std::uint32_t flags)
{
    party->GetRoom().FindModule(type)->OnReceiveData(flags, std::uint64_t(sender), payload);
}

Party::Result ModuleTest::hasSent(std::string_view part)
{
    std::string last;
    const bool has = pumpUntil([&] {
        if (server->count(CUcSvrSessAppData::type) > 0)
            last = server->last<CUcSvrSessAppData>().data.FlattenPackage();
        return last.find(part) != last.npos;
    });
    return has ? testing::AssertionSuccess() : testing::AssertionFailure() << testing::PrintToString(last);
}
