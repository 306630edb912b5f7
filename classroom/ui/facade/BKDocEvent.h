#pragma once

#include "classroom/ui/documents/BKDocManager.h"
#include "classroom/ui/facade/BKEvent.h"

/// Gives what happens to the room's documents to the document manager, which draws it, and then tells of it.
class BKDocEvent final : public IDocEvent, BKEvent<BKBroadcastDocumentDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnDocJoinConfirm(bool isReady) override;
    void OnDocOpen(const RtDocument &record) override;
    void OnDocClose(std::uint32_t docID) override;
    void OnDocGotoPage(std::uint32_t docID, std::uint32_t pageID, std::int32_t step) override;
    void OnDocSavedOnServer(std::uint32_t docID, bool isSaved, bool bySelf) override;
    void OnDocPageReady(std::uint32_t docID, const RtPage &record) override;
    void OnDocAnnoAdd(std::uint32_t docID, std::uint32_t pageID, const RtAnno &record) override;
    void OnDocAnnoRemove(std::uint32_t docID, std::uint32_t pageID, std::int64_t annoID) override;

    BKDocManager documents{manager.documentView()};
};
