#include "classroom/ui/documents/BKDocManager.h"

#include "classroom/base/LogWrapper.h"

#define DOC_LOG(method, tail) UC_LOG(Info, "BriskoSDK: -[BKDocManager " method "] [Line " << __LINE__ << "] " << tail)

namespace {

constexpr quint32 noPage = 100000;
constexpr std::chrono::seconds afterReconnection(3);

// The stroke so far, or null when its beginning never came.
BKAnnoPtr continued(const BKDocPagePtr &page, const BKAnnoFreePenEx &piece)
{
    if (!page || !page->annos.contains(piece.annoID))
        return {};
    const auto stroke = std::dynamic_pointer_cast<BKAnnoFreePenEx>(page->annos[piece.annoID]);
    if (stroke) {
        stroke->points += piece.points;
        stroke->stepType = piece.stepType;
    }
    return stroke;
}

}

BKDocManager::BKDocManager(BKDocView *view) : docView(view)
{
    delayedRedraw.setSingleShot(true);
    delayedRedraw.callOnTimeout([this] {
        if (!std::exchange(reconnected, false))
            redrawPage();
    });
}

void BKDocManager::docJoinConfirm(bool result)
{
    if (!result)
        return;
    reconnected = documents.has_value();
    documents.emplace();
    currentPageID = noPage;
    if (reconnected)
        delayedRedraw.start(afterReconnection); // what comes later has nothing to do with it
}

void BKDocManager::docOpened(const BKDocumentPtr &document)
{
    DOC_LOG("docOpened:", "");
    if (!documents)
        return;
    (*documents)[document->docID] = document;
    if (isShown(document->docID, currentPageID))
        redrawPage();
    if (documents->size() == 1)
        currentDocID = document->docID;
}

void BKDocManager::docClosed(quint32 docID)
{
    DOC_LOG("docClosed:", docID);
    if (documents)
        documents->erase(docID);
    if (docView && (!documents || documents->empty()))
        docView->clearPageAndAnno();
}

void BKDocManager::goToDoc(quint32 docID, quint32 pageID, int step)
{
    DOC_LOG("goToDoc:page:step:", "docID :" << docID << "  pageID :" << pageID);
    if (isShown(docID, pageID) && step == currentStep && pageOf(docID, pageID) == drawnPage.lock())
        return;
    currentDocID = docID;
    currentPageID = pageID;
    currentStep = step;
    redrawPage();
}

void BKDocManager::doc(quint32 docID, bool savedOnServer, bool bySelf)
{
    DOC_LOG("doc:savedOnServer:bySelf:", "docID: " << docID << "  bSaved: " << savedOnServer << "  bySelf: " << bySelf);
}

void BKDocManager::pageReady(quint32 docID, const BKDocPagePtr &page)
{
    UC_LOG(Info, "BriskoSDK: doc page ready");
    if (!page)
        return;
    if (const BKDocPagePtr stored = pageOf(docID, page->pageID))
        stored->pageData = page->pageData;
    if (!isShown(docID, page->pageID))
        return;
    if (std::exchange(reconnected, false))
        delayedRedraw.start(afterReconnection);
    else
        redrawPage();
}

void BKDocManager::receiveAnno(const BKAnnoPtr &anno, quint32 docID, quint32 pageID)
{
    if (!anno)
        return;
    const BKDocPagePtr page = pageOf(docID, pageID);
    const auto *piece = dynamic_cast<BKAnnoFreePenEx *>(anno.get());
    const bool continues = piece && piece->stepType > BKAnnoFreePenEx::First;
    const BKAnnoPtr shown = continues ? continued(page, *piece) : anno;
    const BKAnnoPtr replaced = page && !continues ? std::exchange(page->annos[anno->annoID], anno) : nullptr;
    if (!isShown(docID, pageID))
        return;
    // A pointer that comes again under its id has moved; the page is as it was.
    const bool moves = dynamic_cast<BKAnnoPoint *>(anno.get()) && dynamic_cast<BKAnnoPoint *>(replaced.get());
    const bool wholePage = piece ? piece->stepType == BKAnnoFreePenEx::Whole : replaced && !moves;
    if (!wholePage)
        docView->drawAnno(shown, page);
    else if (page)
        docView->drawPage(page, docID);
}

void BKDocManager::removeAnno(qint64 annoID, quint32 docID, quint32 pageID)
{
    DOC_LOG("removeAnno:doc:page:", "annoID: " << annoID << " pageID: " << pageID << " docID: " << docID);
    const BKDocPagePtr page = pageOf(docID, pageID);
    if (!page)
        return;
    if (annoID == 0)
        page->annos.clear();
    else
        page->annos.erase(annoID);
    if (isShown(docID, pageID))
        docView->drawPage(page, docID);
}

BKDocPagePtr BKDocManager::pageOf(quint32 docID, quint32 pageID) const
{
    if (!documents || !documents->contains(docID))
        return {};
    const auto &pages = documents->at(docID)->pages;
    return pages.contains(pageID) ? pages.at(pageID) : nullptr;
}

bool BKDocManager::isShown(quint32 docID, quint32 pageID) const
{
    return docView && docID == currentDocID && pageID == currentPageID;
}

void BKDocManager::redrawPage()
{
    const BKDocPagePtr page = pageOf(currentDocID, currentPageID);
    if (!page || !docView)
        return;
    drawnPage = page;
    docView->drawPage(page, currentStep, currentDocID);
}
