/*
 * Shares documents between the members of a conference. An own document is gathered page by page
 * in m_pDocTranslating and joins the list only once PublishTranslated has sent it. What others
 * send enters at OnData, which changes the list first and then tells the sinks. The data of the
 * pages travels apart from the document, as cache blocks named by document and page id, so a
 * listed page can still be without data. OpenDoc comes first, then DocTranslataData for the pages,
 * then DocTranslateEnd.
 */
#include "classroom/room/documents/ModuleDoc.h"

#include "classroom/room/documents/docPayloads.h"

namespace {

constexpr std::uint32_t atOnce = 0, whenIdle = 2; // the priorities of a request for a page
constexpr std::uint16_t savedDocResource = 25;

using Command = DocCommandPdu;

} // namespace

// Registering

void ModuleDoc::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleDoc::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (IsReady()) {
        if (!isBack) { // they are of an earlier lesson
            m_pDocTranslating.reset();
            // ApplyFileHandles below counts what is held, so the old handles have to go first or
            // too few new ones would be asked for.
            m_fhm.Clear();
        }
        ApplyFileHandles();
        ProcessFailover();
        PublishSavedRecords();
    }
    room.sinks.Tell(&IDocEvent::OnDocJoinConfirm, IsReady());
}

// Sends one request for each handle that is short: with 3 wanted and 1 held, two go out. The
// handles themselves arrive later in OnData, which is why the loop counts by itself.
void ModuleDoc::ApplyFileHandles()
{
    for (std::int32_t held = m_fhm.count(); held < m_fhm.wanted; ++held)
        if (!SendDataToGroup(DATA_CODED, ModulePdu::Encode(FileHandlePdu{})))
            UC_LOG(Warn, "ModuleDoc::ApplyFileHandles: Broadcast this=" << this);
}

// A server that has kept its state sends all documents again. To one that has not, each owner sends his.
void ModuleDoc::ProcessFailover()
{
    // The ids are copied because Drop and a failing Republish take documents out of the list that
    // would be walked.
    std::vector<std::uint32_t> ids;
    for (const RtDocument &document : documents.GetAll())
        ids.push_back(document.docID);
    for (const std::uint32_t id : ids) {
        RtDocument &document = *documents.Find(id);
        ResetFileHandleOwner(id, IsOwn(document));
        // Without a failover the own documents are dropped too: Add refuses an id that is still
        // listed, so the copy that the server sends again would be ignored.
        if (failover && IsOwn(document))
            Republish(document);
        else
            Drop(id);
    }
    if (!m_pDocTranslating)
        return;
    // It may be another conference, which has never seen the pages.
    for (RtPage &page : m_pDocTranslating->pages)
        page.dataSent = false;
    // Its translation had ended while there was no session, so the end is repeated now and the
    // document goes out.
    if (isTranslated)
        DocTranslateEnd(m_pDocTranslating->docID, true);
}

// The document has to go out before its strokes, since a receiver cannot apply a stroke to a page
// that it does not list. If that first send fails, the document is dropped here as well.
void ModuleDoc::Republish(RtDocument &document)
{
    UC_LOG(Info, "ModuleDoc::ProcessFailover: bFailover doc id = " << document.docID << " this=" << this);
    if (SendData(m_defChan4All, DATA_CODED, EncodeDocument(document)) != UC_OK)
        return Drop(document.docID);
    room.sinks.Tell(&IDocEvent::OnDocOpen, document);
    for (RtPage &page : document.pages) {
        room.sinks.Tell(&IDocEvent::OnDocPageReady, document.docID, page);
        // The list holds a stroke joined from its pieces, so it is sent as one finished stroke and
        // not as a piece to be continued.
        for (RtAnno &anno : page.annos)
            if (auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno))
                stroke->stepType = stroke->Finished;
        for (const RtAnno &anno : std::list(page.annos)) { // a copy: the sink may draw
            SendData(m_defChan4All, DATA_CODED, EncodeAnno(anno));
            room.sinks.Tell(&IDocEvent::OnDocAnnoAdd, document.docID, page.pageID, anno);
        }
    }
    // Comes last, because the others can only turn to a page of a document that they have
    // received.
    if (documents.GetActive() == &document)
        NotifyGotoPage();
}

// Publishes the configured records only while none of this kind is there. Each one accepted is
// noted in resources, so a later registration that still finds it does not publish them again.
void ModuleDoc::PublishSavedRecords()
{
    if (resources.Find(savedDocResource))
        return;
    for (const auto &[id, text] : room.config.DocServerSaved)
        if (const MeetingResource record{savedDocResource, id, 0, noId, text}; UpdateResource({UT_ADD, record}))
            resources.Add(record);
}

// Publishing

const RtDocument *ModuleDoc::OpenDoc(const std::string &path)
{
    UC_LOG(Info, "ModuleDoc::OpenDoc: fileName=" << path << ", m_fhm.count()=" << m_fhm.count() << " this=" << this);
    // One document is translated at a time, and it needs a handle already in stock, as there is no
    // waiting for one here.
    if (m_pDocTranslating || m_fhm.count() == 0 || path.empty())
        return nullptr;
    m_pDocTranslating = {.docID = m_fhm.Take(), .docName = BaseName(path), .ownerID = room.users.own.userId};
    isTranslated = false;
    // Asks for a replacement of the handle just taken, so that the next document finds one.
    ApplyFileHandles();
    // Points into m_pDocTranslating, so it is good only until the document is published or given
    // up.
    return &*m_pDocTranslating;
}

// Keeps the page even when its data could not be sent. dataSent remembers that, and
// PublishTranslated tries once more.
bool ModuleDoc::DocTranslataData(std::uint32_t docID, RtPage page)
{
    UC_LOG(Info, "ModuleDoc::DocTranslataData, doc id = " << docID << ", page id = " << page.pageID);
    if (!m_pDocTranslating || m_pDocTranslating->docID != docID)
        return false;
    page.pageName = std::to_string(std::int32_t(page.pageID));
    page.dataSent = SendCacheData(docID, page.pageID, page.pageData);
    m_pDocTranslating->pages.push_back(std::move(page));
    return true;
}

// Ending an unknown document as failed counts as done, ending it as successful does not. After a
// success that has to wait for a session, m_pDocTranslating stays filled and the result is still
// true.
bool ModuleDoc::DocTranslateEnd(std::uint32_t docID, bool isSuccess)
{
    UC_LOG(Info, "ModuleDoc::DocTranslateEnd, doc id = " << docID << ", success = " << isSuccess << " this=" << this);
    if (!m_pDocTranslating || m_pDocTranslating->docID != docID)
        return !isSuccess;
    isTranslated = isSuccess;
    if (isSuccess && PublishTranslated())
        return true;
    // The pages may have been sent ahead of the document, so their blocks are withdrawn with it.
    CancelCacheData(docID);
    m_pDocTranslating.reset();
    return !isSuccess;
}

// False when it can never be sent. Without a session it waits for the next one.
bool ModuleDoc::PublishTranslated()
{
    const std::uint32_t docID = m_pDocTranslating->docID;
    const std::string payload = EncodeDocument(*m_pDocTranslating);
    if (const int result = IsReady() ? SendData(m_defChan4All, DATA_CODED, payload) : UC_ERROR_NOT_AVAILABLE) {
        UC_LOG(Error, "ModuleDoc::DocTranslateEnd, send new doc err, id = " << docID << " this=" << this);
        // True keeps the document for another try, as when there is no session. An empty payload
        // or one that is too long would fail each time, so false makes the caller discard it.
        return !payload.empty() && result != UC_ERROR_TOO_LONG;
    }
    // Emptied before the sinks hear of it, so that one of them may call OpenDoc for the next
    // document at once.
    RtDocument *const document = documents.Add(*std::exchange(m_pDocTranslating, std::nullopt));
    if (!document)
        return false;
    for (RtPage &page : document->pages) {
        // Sends only what did not get out during the translation. Another failure is logged, and
        // the document stays published.
        page.dataSent = page.dataSent || SendCacheData(docID, page.pageID, page.pageData);
        if (!page.dataSent)
            UC_LOG(Warn, "ModuleDoc::DocTranslateEnd: resend page data err, doc id = " << docID << " this=" << this);
    }
    room.sinks.Tell(&IDocEvent::OnDocOpen, *document);
    for (const RtPage &page : document->pages)
        if (!page.pageData.empty())
            room.sinks.Tell(&IDocEvent::OnDocPageReady, docID, page);
    return true;
}

bool ModuleDoc::CloseDoc(std::uint32_t docID, bool flag)
{
    UC_LOG(Info, "ModuleDoc::CloseDoc: docId = " << docID << " this=" << this);
    // Nothing is removed here. The document leaves the list when OnCommand handles the closing.
    return documents.Find(docID) && SendToAll(Command{Command::PD_CMD_CLOSED, docID, 0, flag}, true);
}

bool ModuleDoc::NofityDocSaveOnServer(std::uint32_t docID)
{
    // The answer comes to OnCommand as PD_CMD_SERVER_SAVE_RESP.
    return SendDataToGroup(DATA_CODED, ModulePdu::Encode(Command{Command::PD_CMD_SERVER_SAVE, docID}));
}

bool ModuleDoc::PostUserMessage(const std::string &text, bool flag)
{
    DocUserMessagePdu message{.userId = room.users.own.userId, .userName = room.users.own.name, .text = text};
    // The flag chooses the payload type: 519 without it, 520 with it.
    message.type += flag;
    return SendDataToGroup(DATA_CODED, ModulePdu::Encode(message));
}

// Pages

bool ModuleDoc::GotoPage(std::uint32_t docID, std::int32_t wanted, bool sync2other)
{
    UC_LOG(Info, "ModuleDoc::GotoPage: docId=" << docID << ", pageId=" << wanted << ", sync=" << sync2other);
    // Stepping back from page 0 asks for -1, which becomes 0 and counts as a step back below. The
    // step of the page left is then lowered to 0 at most: 5 becomes 0, while -1 stays.
    const auto pageID = std::uint32_t(std::max(wanted, 0));
    if (sync2other)
        WantKeyFrame();
    // Who steps back finds the page that he leaves at its beginning again.
    if (RtPage *const left = documents.GetActivePage(); left && documents.GetActive()->docID == docID
        && (left->pageID == pageID + 1 || (left->pageID == 0 && pageID == 0)))
        left->aniStep = std::min(left->aniStep, 0);
    documents.Activate(docID, pageID);
    // An unlisted document leaves none active, which ends the call here.
    if (!documents.GetActive())
        return false;
    const std::int32_t step = documents.GetActivePage() ? documents.GetActivePage()->aniStep : 0;
    // NotifyGotoPage requests the page's data itself, so only a local turn has to do it here.
    if (sync2other)
        NotifyGotoPage();
    else
        RequestCacheData(docID, pageID, atOnce);
    TellPage(docID, pageID, step);
    return true;
}

void ModuleDoc::NotifyGotoPage()
{
    const RtPage *const page = documents.GetActivePage();
    if (!IsReady() || !page)
        return;
    const RtDocument &document = *documents.GetActive();
    // Only the owner has sent this document's blocks, so the others leave their order alone.
    if (IsOwn(document))
        SetFirstCacheData(document.docID, page->pageID);
    SendToAll(Command{Command::PD_CMD_ACTIVE, document.docID, page->pageID, std::uint16_t(page->aniStep)});
    RequestCacheData(document.docID, page->pageID, atOnce);
}

// Notes the step if the page is listed and sends it on in either case. The sinks are not told
// here.
bool ModuleDoc::GotoAnimation(std::uint32_t docID, std::uint32_t pageID, std::int32_t step, bool sync2other)
{
    if (!IsReady())
        return false;
    if (RtPage *const page = documents.FindPage(docID, pageID))
        page->aniStep = step;
    return !sync2other || SendToAll(Command{Command::PD_CMD_ANISTEP, docID, pageID, std::uint16_t(step)});
}

void ModuleDoc::TellPage(std::uint32_t docID, std::uint32_t pageID, std::int32_t step)
{
    room.sinks.Tell(&IDocEvent::OnDocGotoPage, docID, pageID, step);
    WantKeyFrame();
}

// So that a recording can be entered at each page.
void ModuleDoc::WantKeyFrame() const
{
    if (ModuleBase *const video = room.FindModule(SESSION_VIDEO))
        video->OnKeyFrameWanted();
}

// Annotations

bool ModuleDoc::SendAnno(std::uint32_t docID, std::uint32_t pageID, RtAnno &anno)
{
    if (!IsReady() || !documents.FindPage(docID, pageID))
        return false;
    // Only the id of the annotation is the caller's own. Document, page and owner are overwritten,
    // also in the caller's record.
    HeadOf(anno) = {HeadOf(anno).annoID, docID, pageID, room.users.own.userId};
    return pen.Draw(anno);
}

bool ModuleDoc::NotifyAnnoRemove(std::uint32_t docID, std::uint32_t pageID, std::int64_t annoID)
{
    // Erasing is drawing a cleaner. Its empty head is filled by SendAnno, and an annoID of 0
    // clears the page.
    RtAnno cleaner = RtAnnoCleaner{{}, annoID};
    return SendAnno(docID, pageID, cleaner);
}

bool ModuleDoc::doSendAnno(const RtAnno &anno)
{
    // The own eraser takes the way through OnData and OnAnno like those of others.
    const bool toSelfToo = std::holds_alternative<RtAnnoCleaner>(anno);
    return SendData(m_defChan4All, DATA_ANNOTATION, EncodeAnno(anno), toSelfToo) == UC_OK;
}

// Receiving

void ModuleDoc::OnData(std::uint32_t, UserId sender, std::string_view data)
{
    if (!room.MayOrder(sender) && sender != room.users.own.userId) // an own eraser comes back
        return;
    // Each decoder gives nothing for a foreign type, so the first that succeeds decides. A handle
    // of 0 is a request and not a grant, and is passed over.
    if (const auto anno = DecodeAnno(data))
        OnAnno(*anno);
    else if (const auto command = ModulePdu::Decode<Command>(data))
        OnCommand(*command);
    else if (auto document = DecodeDocument(data))
        OnDocument(std::move(*document));
    else if (const auto granted = ModulePdu::Decode<FileHandlePdu>(data); granted && granted->handle != 0)
        m_fhm.Add(granted->handle);
}

void ModuleDoc::OnDocument(RtDocument received)
{
    UC_LOG(Info, "ModuleDoc::ReciveDocData : PDU_TYPE_PD_DOC, docId=" << received.docID << " this=" << this);
    // A document that is listed already gives null, and the repeated one is ignored without
    // telling anybody.
    const RtDocument *const document = documents.Add(std::move(received));
    if (!document)
        return;
    room.sinks.Tell(&IDocEvent::OnDocOpen, *document);
    for (const RtPage &page : document->pages)
        RequestCacheData(document->docID, page.pageID, whenIdle);
}

void ModuleDoc::OnCommand(const Command &received)
{
    const auto [command, docID, second, third] = received;
    UC_LOG(Info,
           "ModuleDoc::ReciveDocData: PDU_TYPE_PD_COMMAND = " << int(command) << ", fh=" << docID << ",bh=" << second);
    RtDocument *const document = documents.Find(docID);
    if (command == Command::PD_CMD_CLOSED && document) {
        // The owner has blocks that may wait for their upload, everybody else has requests that
        // may wait for an answer.
        if (IsOwn(*document))
            CancelCacheData(docID);
        else
            CancelRequestCacheData(docID);
        Drop(docID);
    } else if (command == Command::PD_CMD_SERVER_SAVE_RESP && document) {
        document->savedOnServer = second == 0;
        // The last argument is true only for the member whose session had asked for the saving.
        room.sinks.Tell(&IDocEvent::OnDocSavedOnServer, docID, second == 0, session && third == session->GetUserID());
    } else if (command == Command::PD_CMD_ACTIVE || command == Command::PD_CMD_ANISTEP) {
        // While no document is shown, a mere animation step opens its page too. Otherwise it is
        // noted for its page without turning to it.
        const bool turns = command == Command::PD_CMD_ACTIVE || !documents.GetActive();
        RtPage *const page = turns ? documents.Activate(docID, second) : documents.FindPage(docID, second);
        if (!page)
            return;
        page->aniStep = std::int32_t(third);
        if (turns && page->pageData.empty())
            RequestCacheData(docID, second, atOnce);
        TellPage(docID, second, std::int32_t(third));
    }
}

void ModuleDoc::OnAnno(const RtAnno &anno)
{
    if (!documents.Apply(anno))
        return;
    const RtAnnoBase &head = HeadOf(anno);
    if (const auto *const cleaner = std::get_if<RtAnnoCleaner>(&anno))
        room.sinks.Tell(&IDocEvent::OnDocAnnoRemove, head.docID, head.pageID, cleaner->removedAnnoID);
    else
        room.sinks.Tell(&IDocEvent::OnDocAnnoAdd, head.docID, head.pageID, anno);
}

void ModuleDoc::Drop(std::uint32_t docID)
{
    // Told before the removal, so the sinks can still use what they hold of the document.
    room.sinks.Tell(&IDocEvent::OnDocClose, docID);
    documents.Remove(docID);
}

void ModuleDoc::OnSendCacheData(std::uint32_t docID, std::uint32_t pageID, std::uint32_t reason)
{
    UC_LOG(Info,
           "ModuleDoc::OnSendCacheData, doc id = " << docID << ", page id = " << pageID << ", nReason = " << reason);
}

void ModuleDoc::OnRequestCacheData(std::uint32_t docID, std::uint32_t pageID, std::string_view data)
{
    RtPage *const page = documents.FindPage(docID, pageID);
    // A page can be requested twice, when its document arrives and when it is shown. The first
    // answer counts, and OnDocPageReady is not told again.
    if (!page || !page->pageData.empty())
        return;
    page->pageData = data;
    room.sinks.Tell(&IDocEvent::OnDocPageReady, docID, *page);
}
