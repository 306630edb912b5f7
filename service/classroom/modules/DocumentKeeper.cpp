/*
 * Follows what the staff does to the documents and rebuilds that state for newcomers. Payloads
 * pass through `admit`, which applies annotations, commands and documents to `documents`;
 * `welcome` later encodes the same list for one peer. What others send, or what goes to a single
 * peer, leaves the list as it is. Requests for a file handle are answered to the asker alone.
 */
#include "service/classroom/modules/DocumentKeeper.h"

#include "service/classroom/Classroom.h"
#include "service/classroom/Room.h"

#include <random>

namespace service::classroom {

void DocumentKeeper::welcome(const Peer &peer)
{
    // Documents go first, since the command and the annotations that follow refer to them.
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

bool DocumentKeeper::admit(const Peer &peer, std::uint32_t destination, std::string_view payload)
{
    const bool counts = peer.isStaff && (destination == session.channelOfAll || destination == session.id);
    if (ModulePdu::Decode<FileHandlePdu>(payload)) {
        // Clients keep those from before a restart, and nobody is to know the next one.
        const FileHandlePdu given{std::random_device()() >> 1};
        // Claimed before it is told, so the handle is the peer's by the time he offers a file with
        // it.
        session.room.files.claim(given.handle, peer);
        session.tell(peer.id, ModulePdu::Encode(given));
        return false;
    }
    if (!counts)
        return true;
    if (const auto anno = DecodeAnno(payload))
        documents.Apply(*anno);
    else if (const auto command = ModulePdu::Decode<Command>(payload))
        on(peer, *command);
    else if (auto document = DecodeDocument(payload))
        documents.Add(std::move(*document));
    return true;
}

RtAnno DocumentKeeper::asFarAsItIs(RtAnno anno)
{
    // A newcomer has not seen the start of a stroke, so one that was kept in mid-stroke is sent as
    // beginning. The parameter is a copy; the list keeps its own step type.
    if (auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno); stroke && stroke->stepType == stroke->Continues)
        stroke->stepType = stroke->Begins;
    return anno;
}

// A saved document is marked, and lasts no longer than the others.
void DocumentKeeper::on(const Peer &peer, const Command &received)
{
    const auto [command, docID, pageID, step] = received;
    if (command == Command::PD_CMD_CLOSED)
        documents.Remove(docID);
    // An animation step makes its page active only when no document is; otherwise it sets that
    // page's step and leaves the shown page alone.
    if (command == Command::PD_CMD_ACTIVE || (command == Command::PD_CMD_ANISTEP && !documents.GetActive()))
        documents.Activate(docID, pageID);
    if (RtPage *const page = documents.FindPage(docID, pageID);
        page && (command == Command::PD_CMD_ACTIVE || command == Command::PD_CMD_ANISTEP))
        page->aniStep = std::int32_t(step);
    if (command != Command::PD_CMD_SERVER_SAVE)
        return;
    RtDocument *const document = documents.Find(docID);
    if (document)
        document->savedOnServer = true;
    // Goes to all, with 0 or `Unknown` in the page's place and the id of the peer who asked in the
    // step's.
    session.tell(session.channelOfAll,
                 ModulePdu::Encode(Command{Command::PD_CMD_SERVER_SAVE_RESP, docID, document ? 0 : Unknown, peer.id}));
}

}
