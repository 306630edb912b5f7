#pragma once

#include "classroom/room/documents/RtAnno.h"

#include <list>

struct RtPage {
    std::uint32_t pageID = 0;
    std::string pageName{};
    std::int8_t bitCount = 24;
    std::int16_t pageWidth = 0, pageHeight = 0;
    std::string reservedText{}, fullText{}, titleText{}, pageComment{}, aniCfg{};
    std::int32_t aniStep = 0;
    std::string pageData{}; // empty until it has arrived
    bool dataSent = false;
    std::list<RtAnno> annos{}; // the oldest first
};

struct RtDocument {
    std::vector<RtPage> pages{};
    std::uint32_t docID = 0;
    std::int32_t docType = 0;
    std::string docName{}; // the publisher's word: no name for a file
    UserId ownerID = 0;
    bool savedOnServer = false;
    std::int32_t currentPageIndex = 0;
};

/// On the main thread. The records are the module's, to be read during the call.
class IDocEvent
{
public:
    virtual void OnDocJoinConfirm(bool /*isReady*/) {}
    virtual void OnDocOpen(const RtDocument &) {}
    /// Also after a rejoin, before the documents that are still open come anew.
    virtual void OnDocClose(std::uint32_t /*docID*/) {}
    virtual void OnDocGotoPage(std::uint32_t /*docID*/, std::uint32_t /*pageID*/, std::int32_t /*step*/) {}
    virtual void OnDocSavedOnServer(std::uint32_t /*docID*/, bool /*isSaved*/, bool /*bySelf*/) {}
    virtual void OnDocPageReady(std::uint32_t /*docID*/, const RtPage &) {}
    /// Of the others. A stroke that continues or ends holds only its new points.
    virtual void OnDocAnnoAdd(std::uint32_t /*docID*/, std::uint32_t /*pageID*/, const RtAnno &) {}
    /// 0 is all of the page.
    virtual void OnDocAnnoRemove(std::uint32_t /*docID*/, std::uint32_t /*pageID*/, std::int64_t /*annoID*/) {}

protected:
    ~IDocEvent() = default;
};
