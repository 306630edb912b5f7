/*
 * Hands each document event first to documents and then to the delegate, so a listener finds the
 * document manager already told. Where an event brings a record, it is converted once and both
 * receive the same object.
 */
#include "classroom/ui/facade/BKDocEvent.h"

using namespace BKConverter;

void BKDocEvent::OnDocJoinConfirm(bool isReady)
{
    documents.docJoinConfirm(isReady);
    tell(&Delegate::didReceiveDocModuleInitResult, isReady);
}

void BKDocEvent::OnDocOpen(const RtDocument &record)
{
    const BKDocumentPtr document = convertFromRtDoc(record);
    documents.docOpened(document);
    tell(&Delegate::didOpenDocument, document);
}

void BKDocEvent::OnDocClose(std::uint32_t docID)
{
    documents.docClosed(docID);
    tell(&Delegate::didCloseDocument, docID);
}

void BKDocEvent::OnDocGotoPage(std::uint32_t docID, std::uint32_t pageID, std::int32_t step)
{
    documents.goToDoc(docID, pageID, step);
    // The signal wants the page before the document, the other way round from documents; both ids
    // have one type, so a swap would compile unnoticed.
    tell(&Delegate::didSlideToPage, pageID, docID, step);
}

void BKDocEvent::OnDocSavedOnServer(std::uint32_t docID, bool isSaved, bool bySelf)
{
    documents.doc(docID, isSaved, bySelf);
    tell(&Delegate::doc, docID, isSaved, bySelf);
}

void BKDocEvent::OnDocPageReady(std::uint32_t docID, const RtPage &record)
{
    const BKDocPagePtr page = convertFromPage(record);
    documents.pageReady(docID, page);
    tell(&Delegate::didFinishLoadingPage, page, docID);
}

void BKDocEvent::OnDocAnnoAdd(std::uint32_t docID, std::uint32_t pageID, const RtAnno &record)
{
    // An RtAnnoCleaner is not converted but passed on as null, so documents and listeners both
    // have to expect a null anno.
    const BKAnnoPtr anno = std::holds_alternative<RtAnnoCleaner>(record) ? nullptr : convertFromAnno(record);
    documents.receiveAnno(anno, docID, pageID);
    tell(&Delegate::didReceiveAnno, anno, pageID, docID);
}

void BKDocEvent::OnDocAnnoRemove(std::uint32_t docID, std::uint32_t pageID, std::int64_t annoID)
{
    documents.removeAnno(annoID, docID, pageID);
    tell(&Delegate::didRemoveAnno, annoID, pageID, docID);
}
