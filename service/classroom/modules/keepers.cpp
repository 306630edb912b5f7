/*
 * Keeps what a latecomer needs of chat, documents, questions, votes, files and lotteries, and
 * picks the keeper for a session by its type. admit records a payload on its way and returns
 * whether it goes on; welcome later sends the record to one who joins. For most keepers here that
 * record is a journal sorted by topic, while DocumentKeeper follows the documents' state. A
 * question or a request for a file handle stops at admit, which sends a payload of its own
 * instead.
 */
#include "classroom/room/chat/chatTexts.h"
#include "classroom/room/documents/DocumentList.h"
#include "classroom/room/documents/docPayloads.h"
#include "classroom/room/files/ftPayloads.h"
#include "classroom/room/lottery/ModuleBC.h"
#include "classroom/room/questions/qaPayloads.h"
#include "classroom/room/votes/votePayloads.h"
#include "service/classroom/Classroom.h"
#include "service/classroom/Session.h"
#include "service/classroom/modules/Journal.h"
#include "service/classroom/modules/PlaybackKeeper.h"
#include "service/classroom/modules/ScreenKeeper.h"
#include "service/classroom/modules/VideoKeeper.h"
#include "service/classroom/modules/VoiceKeeper.h"

#include <random>

namespace service::classroom {

namespace {

using ModulePdu::Decode;

// Sends a latecomer the payloads as they were.
class JournalKeeper : public Keeper
{
public:
    // The limit is the journal's; ChatKeeper lowers it to 100.
    explicit JournalKeeper(Session &session, std::size_t most = 50'000) : Keeper(session), journal(most) {}

    void welcome(const Peer &peer) override
    {
        for (const std::string &payload : journal.welcome(peer))
            session.tell(peer.id, payload);
    }
    // A subclass with an onLeave of its own has to call this one, or the journal does not learn
    // that the peer is gone.
    void onLeave(std::uint32_t id) override { journal.onLeave(id); }

protected:
    // Entries are added, ended and forgotten by a topic. Keepers that need no more than one use
    // the empty string.
    Journal journal;
};

// The last hundred public messages.
class ChatKeeper final : public JournalKeeper
{
public:
    explicit ChatKeeper(Session &session) : JournalKeeper(session, 100) {}

    void welcome(const Peer &peer) override
    {
        // All messages travel in one payload, and none is sent when there are no messages.
        ChatCachePdu cache;
        for (std::string &xml : journal.welcome(peer))
            cache.entries.push_back({0, std::move(xml)});
        if (!cache.entries.empty())
            session.tell(peer.id, ModulePdu::Encode(cache));
    }

    // In the cache only the message itself tells whose it is.
    bool admit(const Peer &peer, std::uint32_t destination, std::string_view xml) override
    {
        constexpr std::size_t longestText = 0x7FFE;
        // A message that fails here still goes on; it is only missing from the cache. A text of
        // 0x7FFE bytes is kept, one of 0x7FFF is not.
        if (destination == session.channelOfAll && xml.size() <= longestText
            && XmlDocument(xml).child("ems").number<UserId>("senderId") == peer.userId)
            journal.add("", xml);
        return true;
    }

    bool isForStaff(const ResourceItem &resource) const override
    {
        // Of the channels only the panelists' is for the staff; so is whatever is not a channel.
        return resource.type != RESOURCE_CHANNEL || resource.description == panelistChannelName;
    }
};

// Applies the staff's commands to a list of documents, so that a latecomer gets them as they stand
// and not the steps that led there.
class DocumentKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    void welcome(const Peer &peer) override
    {
        // The documents go first, because the active page and the annotations that follow refer to
        // them.
        for (const RtDocument &document : documents.GetAll())
            session.tell(peer.id, EncodeDocument(document));
        if (const RtPage *const page = documents.GetActivePage())
            session.tell(peer.id,
                         ModulePdu::Encode(Command{Command::PD_CMD_ACTIVE, documents.GetActive()->docID, page->pageID,
                                                   std::uint32_t(page->aniStep)}));
        for (const RtDocument &document : documents.GetAll())
            for (const RtPage &page : document.pages)
                for (const RtAnno &anno : page.annos)
                    session.tell(peer.id, EncodeAnno(asFarAsItIs(anno)));
    }

    bool admit(const Peer &peer, std::uint32_t destination, std::string_view payload) override
    {
        // What the staff sends to a single peer is not recorded, since the room has not seen it.
        const bool counts = peer.isStaff && (destination == session.channelOfAll || destination == session.id);
        // This stands before the test of counts, as anybody may ask for a handle. Only the asker
        // gets the answer, and the counter gives the next one another number.
        if (Decode<FileHandlePdu>(payload)) {
            session.tell(peer.id, ModulePdu::Encode(FileHandlePdu{++lastHandle}));
            return false;
        }
        if (!counts)
            return true;
        // The first decoder that fits takes the payload; one that none of them knows goes on
        // unrecorded.
        if (const auto anno = DecodeAnno(payload))
            documents.Apply(*anno);
        else if (const auto command = Decode<Command>(payload))
            on(peer, *command);
        else if (auto document = DecodeDocument(payload))
            documents.Add(std::move(*document));
        return true;
    }

private:
    using Command = DocCommandPdu;

    static RtAnno asFarAsItIs(RtAnno anno)
    {
        // A stroke still being drawn is stored as a continuation. The latecomer has not seen its
        // beginning, so what there is of it is sent as one; the stored stroke is unchanged, since
        // anno is a copy.
        if (auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno); stroke && stroke->stepType == stroke->Continues)
            stroke->stepType = stroke->Begins;
        return anno;
    }

    // A saved document is marked, and lasts no longer than the others.
    void on(const Peer &peer, const Command &received)
    {
        const auto [command, docID, pageID, step] = received;
        if (command == Command::PD_CMD_CLOSED)
            documents.Remove(docID);
        // A step also activates its page when no document is active; otherwise it leaves the
        // active one alone.
        if (command == Command::PD_CMD_ACTIVE || (command == Command::PD_CMD_ANISTEP && !documents.GetActive()))
            documents.Activate(docID, pageID);
        // The page may be unknown or just removed with its document, and then the step is dropped.
        if (RtPage *const page = documents.FindPage(docID, pageID);
            page && (command == Command::PD_CMD_ACTIVE || command == Command::PD_CMD_ANISTEP))
            page->aniStep = std::int32_t(step);
        if (command != Command::PD_CMD_SERVER_SAVE)
            return;
        RtDocument *const document = documents.Find(docID);
        if (document)
            document->savedOnServer = true;
        // The answer uses the command's fields in its own way: the result stands in the place of
        // the page, 0 or Unknown, and the id of the asker in that of the step.
        session.tell(
            session.channelOfAll,
            ModulePdu::Encode(Command{Command::PD_CMD_SERVER_SAVE_RESP, docID, document ? 0 : Unknown, peer.id}));
    }

    DocumentList documents;
    // The shift halves the random number to at most 0x7FFFFFFF, so at least two thousand million
    // handles follow before the counter wraps.
    std::uint32_t lastHandle = std::random_device()() >> 1; // clients keep those from before a restart
};

// Numbers the questions. Everybody gets all of them; what he shows is his own affair.
class QuestionKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    void welcome(const Peer &peer) override
    {
        std::string history;
        // The pieces are joined in the journal's order and packed as one history.
        for (const std::string &payload : journal.welcome(peer))
            history += payload;
        if (!history.empty())
            session.tell(peer.id, ModulePdu::Encode(PackHistory(history)));
    }

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override
    {
        if (const auto highest = Decode<QaMaxSerialPdu>(payload); highest && highest->serialNumber < INT32_MAX)
            lastSerial = std::max(lastSerial, highest->serialNumber); // of a server before this one
        std::string_view rest = payload;
        const auto change = TakeQaChange(rest);
        if (const auto *const asked = change ? std::get_if<QaQuestionPdu>(&*change) : nullptr) {
            ask(peer, asked->question);
            return false;
        }
        // rest holds what TakeQaChange left over, so the difference of the sizes is the length of
        // the change: 80 of 100 bytes if 20 are left. Only that part is kept, as welcome puts the
        // pieces end to end.
        if (change && peer.isStaff && !std::holds_alternative<QaReplyByTextPdu>(*change))
            journal.add("", payload.substr(0, payload.size() - rest.size()));
        return true;
    }

    // The first to come sets the switches, whoever he is.
    bool isForStaff(const ResourceItem &resource) const override { return session.find(resource.type); }

private:
    void ask(const Peer &peer, const CQaQuestion &asked)
    {
        const ResourceItem *const set = session.find(qaSwitchesResource);
        // Until somebody sets the switches, questions are allowed and pushed, but not published.
        const std::uint32_t switches = set ? set->id : QA_AUTO_PUSH | QA_ENABLED;
        // The id is entered last, so a question refused for another reason can be sent again under
        // it.
        if (asked.ownerId != peer.userId || !(peer.isStaff || switches & QA_ENABLED) || !ids.insert(asked.id).second)
            return;
        // Text, owner and time are the asker's; the serial and the two flags are set here,
        // whatever he sent.
        const CQaQuestion question{asked.id,
                                   asked.content,
                                   asked.ownerName,
                                   asked.ownerId,
                                   ++lastSerial,
                                   asked.time,
                                   bool(switches & QA_AUTO_PUBLISH),
                                   bool(switches & QA_AUTO_PUSH)};
        const std::string payload = ModulePdu::Encode(QaQuestionPdu{{question, peer.id}});
        journal.add("", payload);
        session.tell(session.channelOfAll, payload);
    }

    // Ids are not taken out again, so a question sent twice is numbered and told once.
    std::set<std::string> ids;
    std::uint32_t lastSerial = 0;
};

// Everybody submits once, to a vote as to a card.
class VoteKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override
    {
        const auto vote = Decode<VoteCommandPdu>(payload);
        if (!vote)
            return true;
        // The staff may hand in a submission that names another user, but submit counts it as the
        // sender's own.
        if (vote->IsSubmission())
            return (peer.isStaff || vote->IsSubmissionOf(peer.userId)) && submit(peer, *vote, payload);
        if (peer.isStaff)
            order(*vote, payload);
        return peer.isStaff;
    }

    bool isForStaff(const ResourceItem &resource) const override { return resource.type == importedTemplatesResource; }

private:
    // The submission itself names what it is for; the payload's id is anything that its sender likes.
    bool submit(const Peer &peer, const VoteCommandPdu &vote, std::string_view payload)
    {
        const XmlDocument document(vote.xml);
        const XmlView command = document.child("module").child("command");
        const bool isOfCard = vote.command == CARD_CMD_SUBMIT || command.attribute("type") == "submit_card";
        const std::string topic = isOfCard ? card : command.attribute("id");
        // A second submission to the same topic fails at the insertion. An absent command fails
        // before it, and leaves the user his turn.
        if (!command || !submitters[topic].insert(peer.userId).second)
            return false;
        journal.add(topic, payload);
        return true;
    }

    void order(const VoteCommandPdu &vote, std::string_view payload)
    {
        // This rests on the order of the command numbers: those of cards start at
        // CARD_CMD_PUBLISH, and those of votes must stay below it.
        const std::string topic = vote.command >= CARD_CMD_PUBLISH ? card : vote.id;
        // A new start lets everybody submit again.
        if (vote.command == VOTE_CMD_NEW || vote.command == CARD_CMD_PUBLISH)
            submitters.erase(topic);
        // Cards share a topic, so the last card and its answers have to go before the new one is
        // added.
        if (vote.command == CARD_CMD_PUBLISH)
            journal.forget(topic);
        if (vote.command == VOTE_CMD_DEL || vote.command == CARD_CMD_FINISH)
            journal.end(topic, payload);
        else
            journal.add(topic, payload);
    }

    // The braces make a string of one null character, which is not the empty string.
    const std::string card{'\0'}; // a topic that no vote has
    std::map<std::string, std::set<UserId>> submitters;
};

// Records the files on offer, with the handle as topic, and sees to it that a handle stays with
// the user who offered it first.
class FileKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override
    {
        if (const auto offer = Decode<FtFilePdu>(payload)) {
            // If user 5 has offered handle 9, an offer of 9 by user 6 is refused, while 5 may
            // repeat his. The sender is compared first, so an offer in another's name claims no
            // handle.
            if (offer->sender != peer.userId
                || senders.try_emplace(offer->handle, peer.userId).first->second != peer.userId)
                return false;
            journal.add(std::to_string(offer->handle), payload);
        } else if (const auto command = Decode<FtCommandPdu>(payload); command && command->command == command->ends) {
            // A file is ended by its sender or the staff; a handle that nobody has offered, by the
            // staff alone.
            const auto sender = senders.find(command->handle);
            if (!peer.isStaff && (sender == senders.end() || sender->second != peer.userId))
                return false;
            journal.end(std::to_string(command->handle), payload);
        }
        return true;
    }

private:
    // An entry outlasts its file, so an ended handle does not pass to another user.
    std::map<std::uint32_t, UserId> senders;
};

// Remembers the last lottery command of the staff, to tell a latecomer how things stand.
class LotteryKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override
    {
        if (const auto lottery = Decode<LotteryPdu>(payload); lottery && peer.isStaff) {
            // Forgetting first leaves a single lottery on record, however many there were.
            journal.forget("");
            lottery->command == LOTTERY_BEGINS ? journal.add("", payload) : journal.end("", payload);
        }
        return true;
    }
};

}

std::unique_ptr<Keeper> keeperOf(std::uint32_t type, Session &session)
{
    switch (type) {
    case SESSION_AUDIO: return std::make_unique<VoiceKeeper>(session);
    case SESSION_VIDEO: return std::make_unique<VideoKeeper>(session);
    case SESSION_AS: return std::make_unique<ScreenKeeper>(session);
    case SESSION_LOD: return std::make_unique<PlaybackKeeper>(session);
    case SESSION_DOC: return std::make_unique<DocumentKeeper>(session);
    case SESSION_CHAT: return std::make_unique<ChatKeeper>(session);
    case SESSION_QA: return std::make_unique<QuestionKeeper>(session);
    case SESSION_VOTE: return std::make_unique<VoteKeeper>(session);
    case SESSION_FT: return std::make_unique<FileKeeper>(session);
    case SESSION_BC: return std::make_unique<LotteryKeeper>(session);
    // A type without a keeper gives null, so the caller has to test the result before using it.
    default: return nullptr;
    }
}

}
