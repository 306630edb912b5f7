#pragma once

#include "classroom/room/base/FileHandleMgr.h"
#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/documents/AnnoSender.h"

struct DocCommandPdu;

/// The shared documents: publishes the own ones, keeps everybody on the same page, and carries what is drawn. A page's
/// data is the block with the page's id in the file with the document's. Only the staff is listened to.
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
