#pragma once

#include "classroom/conference/units/SessionUnits.h"
#include "tests/classroom/room/LessonTest.h"

/// Writes what chat, documents, questions, votes and files tell into a party's notes.
class ModuleNotes final : public IChatEvent, public IDocEvent, public IQaEvent, public IVoteEvent, public IFtEvent
{
public:
    void attach(Party &to);

    CQaQuestion question; // the last of each that was told
    CVoteGroup group;
    std::uint32_t file = 0, doc = 0;

private:
    using Text = const std::string &;
    using Id = std::uint32_t;

    void OnChatJoinConfirm(bool is) override { party->note("ready chat", is); }
    void OnChatMessage(UserId sender, Text name, ChatKind kind, Text text, Text rich) override
    {
        party->note("chat", sender, name, kind, text, rich);
    }
    void OnChatEnable(bool is) override { party->note("may chat", is); }
    void OnChatParamString(Text icons) override { party->note("icons", icons); }

    void OnDocJoinConfirm(bool is) override { party->note("ready documents", is); }
    void OnDocOpen(const RtDocument &it) override
    {
        doc = it.docID;
        party->note("open", it.docName, it.ownerID, it.pages.size());
    }
    void OnDocClose(Id) override { party->note("closed"); }
    void OnDocGotoPage(Id, Id page, std::int32_t step) override { party->note("page", page, step); }
    void OnDocSavedOnServer(Id, bool is, bool bySelf) override { party->note("saved", is, bySelf); }
    void OnDocPageReady(Id, const RtPage &it) override
    {
        party->note("slide", it.pageID, it.pageData.size(), it.titleText);
    }
    void OnDocAnnoAdd(Id, Id page, const RtAnno &anno) override;
    void OnDocAnnoRemove(Id, Id page, std::int64_t id) override { party->note("erased", page, id != 0); }

    void OnQaJoinConfirm(bool is) override { party->note("ready questions", is); }
    void OnQaSetting(bool push, bool publish, bool is) override { party->note("switches", push, publish, is); }
    void OnQaQuestion(const CQaQuestion &it, QaStatus status) override
    {
        question = it;
        party->note("question", status, it.content, it.answers.size(), int(it.m_bTaggedAudio));
    }

    void OnVoteJoinConfirm(bool is) override { party->note("ready votes", is); }
    void OnVoteAdd(const CVoteGroup &it, UserId by) override { vote("added", it, by); }
    void OnVoteDelete(const CVoteGroup &it, UserId by) override { vote("deleted", it, by); }
    void OnVotePublish(const CVoteGroup &it, UserId by) override { vote("published", it, by); }
    void OnVotePublishResult(const CVoteGroup &it, UserId by) override { vote("result", it, by); }
    void OnVoteSubmit(const CVoteGroup &it, UserId by) override { vote("submitted", it, by); }
    void OnVoteDeadline(const CVoteGroup &it, UserId by) override { vote("over", it, by); }
    void OnVoteThirdUrl(Text url, UserId by) override { party->note("vote at", url, by); }
    void OnCardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t limit) override
    {
        party->note("card", type, items.size(), items.back().id, items.back().text, limit);
    }
    void OnCardPublishResult(CardType type, Id total, const std::vector<CardItemResult> &items) override;
    void OnCardSubmit(UserId by, const std::vector<Id> &ids) override { party->note("card of", by, ids.size()); }
    void OnCardEnd() override { party->note("card end"); }

    void OnFtJoinConfirm(bool is) override { party->note("ready files", is); }
    void OnFtParam(std::uint16_t count, Id size) override { party->note("file limits", count, size); }
    void OnFtFileNotify(Id handle, Text name, Id size, UserId by) override
    {
        file = handle;
        party->note("file", name, size, by);
    }
    void OnFtFileEnd(Id) override { party->note("file end"); }
    void OnFtSendData(Id, float progress) override { party->note("sent", progress); }
    void OnFtRecvData(Id, float progress, float blocks) override { party->note("received", progress, blocks); }

    void vote(const char *what, const CVoteGroup &it, UserId by)
    {
        group = it;
        party->note("vote", what, it.theme, by, it.users.size());
    }

    Party *party = nullptr;
};

class ModuleTest : public LessonTest
{
protected:
    /// Until the modules are ready. Both scripts of `playReady` begin there, with nothing heard.
    Party::Result enters(Party &party);
    void playReady(const Script &ofOrganizer, const Script &ofAttendee);
    /// After a loss of the link.
    static Party::Result comesBack(Party &party);

    /// A document whose pages have 1,000 bytes, and as many more as their ids say.
    static std::uint32_t publish(Party &party, std::uint32_t pages);
    static CVoteGroup quiz();

    /// Past the module's operations: out to everybody, and in as if from `sender`.
    static void send(Party &party, SessionType type, std::string_view payload, std::uint32_t flags = DATA_CODED);
    static void receive(Party &party, SessionType type, std::string_view payload, UserId sender = 0,
                        std::uint32_t flags = DATA_CODED);
    /// Waits until the last payload that has reached the server holds that text.
    Party::Result hasSent(std::string_view part);

    ModuleNotes notes;
};
