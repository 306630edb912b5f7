#pragma once

#include "classroom/room/base/FileHandleMgr.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/documents/AnnoSender.h"

struct DocCommandPdu;

// The shared documents: publishes the own ones, keeps everybody on the same page, and carries what is drawn. A page's
// data is the block with the page's id in the file with the document's. Only the staff is listened to.
class ModuleDoc final : public ModuleBase, public IFileBlockSink
{
public:
    static constexpr SessionType sessionType = SESSION_DOC;
    using ModuleBase::ModuleBase;

    const RtDocument *OpenDoc(const std::string &path);
    bool DocTranslataData(std::uint32_t docID, RtPage page);
    bool DocTranslateEnd(std::uint32_t docID, bool isSuccess);
    bool CloseDoc(std::uint32_t docID, bool flag);
    bool NofityDocSaveOnServer(std::uint32_t docID);
    bool PostUserMessage(const std::string &text, bool flag);

    [[nodiscard]] const RtDocument *GetCurrentDoc() const { return IsReady() ? documents.GetActive() : nullptr; }
    bool GotoPage(std::uint32_t docID, std::int32_t pageID, bool sync2other);
    bool GotoAnimation(std::uint32_t docID, std::uint32_t pageID, std::int32_t step, bool sync2other);

    bool SendAnno(std::uint32_t docID, std::uint32_t pageID, RtAnno &anno);
    bool NotifyAnnoRemove(std::uint32_t docID, std::uint32_t pageID, std::int64_t annoID);

private:
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void ApplyFileHandles();
    void ProcessFailover();
    void Republish(RtDocument &document);
    void PublishSavedRecords();
    bool PublishTranslated();

    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;
    void OnDocument(RtDocument received);
    void OnCommand(const DocCommandPdu &command);
    void OnAnno(const RtAnno &anno);
    void OnSendCacheData(std::uint32_t docID, std::uint32_t pageID, std::uint32_t reason) override;
    void OnRequestCacheData(std::uint32_t docID, std::uint32_t pageID, std::string_view data) override;

    void Drop(std::uint32_t docID);
    void NotifyGotoPage();
    void TellPage(std::uint32_t docID, std::uint32_t pageID, std::int32_t step);
    void WantKeyFrame() const;
    bool doSendAnno(const RtAnno &anno);
    [[nodiscard]] bool IsOwn(const RtDocument &document) const { return document.ownerID == room.users.own.userId; }

    FileHandleMgr m_fhm;
    DocumentList documents;
    AnnoSender pen{documents, [this](const RtAnno &anno) { return doSendAnno(anno); }};
    std::optional<RtDocument> m_pDocTranslating;
    bool isTranslated = false; // and waits for a session to be sent on
};

class DocOperations : public ModuleOperations<ModuleDoc>
{
public:
    using Id = std::uint32_t;

    // A document is published with DocOpen, DocTranslateData for each page, and DocTranslateEnd, up to which the
    // pointer is good. Null during another one, and until the server has sent ids, a moment after OnDocJoinConfirm.
    const RtDocument *DocOpen(Text path) { return module().OpenDoc(path); }
    bool DocTranslateBegin(Id /*doc*/) { return true; }
    bool DocTranslateData(Id doc, Id page, std::int32_t width, std::int32_t height, std::int32_t bitCount, Text title,
                          Text fullText, Text aniCfg, Text comment, Text data)
    {
        return module().DocTranslataData(doc,
                                         {.pageID = page,
                                          .bitCount = std::int8_t(bitCount),
                                          .pageWidth = std::int16_t(width),
                                          .pageHeight = std::int16_t(height),
                                          .fullText = fullText,
                                          .titleText = title,
                                          .pageComment = comment,
                                          .aniCfg = aniCfg,
                                          .pageData = data});
    }
    bool DocTranslateEnd(Id doc, bool isSuccess) { return module().DocTranslateEnd(doc, isSuccess); }
    bool DocSaveToServer(Id doc) { return module().NofityDocSaveOnServer(doc); }
    bool DocClose(Id doc, bool flag) { return module().CloseDoc(doc, flag); }
    bool DocPostUserMessage(Text text, bool flag) { return module().PostUserMessage(text, flag); }

    const RtDocument *DocGetCurrentDoc() { return module().GetCurrentDoc(); }
    bool DocGotoPage(Id doc, std::int32_t page, bool sync) { return module().GotoPage(doc, page, sync); }
    bool DocGotoAnimation(Id doc, Id page, std::int32_t step, bool sync)
    {
        return module().GotoAnimation(doc, page, step, sync);
    }

    // The record gets its ids; the page keeps a copy.
    bool DocAddAnno(Id doc, Id page, RtAnno &anno) { return module().SendAnno(doc, page, anno); }
    bool DocAddAnno(Id doc, Id page, RtAnno &&anno) { return module().SendAnno(doc, page, anno); }
    bool DocRemoveAnno(Id doc, Id page, std::int64_t annoID)
    {
        return annoID != 0 && module().NotifyAnnoRemove(doc, page, annoID);
    }
    bool DocRemoveAllAnno(Id doc, Id page) { return module().NotifyAnnoRemove(doc, page, 0); }
};
