/*
 * Declares the session object that a module holds, with three faces: the public calls for the
 * module, the file calls, and the events from the conference session below. The last two are
 * private, so a module reaches the file calls only through the pointer it receives when
 * registration is confirmed. Ids and the attached flag are atomic because senders may run on other
 * threads, while the sinks are plain pointers, set by Register and cleared by Detach.
 */
#pragma once

#include "classroom/conference/meeting/MeetingSession.h"
#include "classroom/conference/meeting/ValuesRelay.h"
#include "classroom/conference/room/ArmSession.h"

/// A session of the conference as a module sees it: with global user ids.
class CSimpleSession final : public CReferenceControlTimerDeleteT<IMeetingSession>,
                             private IFileBlock,
                             private ValuesRelay<IUCSessionSink, IMeetingSessionSink>
{
public:
    CSimpleSession(std::uint16_t type, CSmartPointer<CArmSession> session, std::shared_ptr<UserIds> users);
    /// Lets go of the session; the module hears no more. With `unregister` the server is told.
    void Detach(bool unregister);

    int Register(IMeetingSessionSink &sink, IFileBlockSink *fileSink) override;
    int UpdateResource(const MeetingResourceUpdates &updates) override;
    int Unicast(std::uint64_t user, std::uint32_t flags, std::string_view data) override;
    int SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo) override;
    int SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo) override;
    int SetUserData(const std::string &key, const std::string &value) override;
    int SetUserDataValue(const std::string &key, std::uint64_t value) override;
    int SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner) override;
    // Our id within this session, not the one in the room; 0 until a registration has succeeded.
    [[nodiscard]] std::uint32_t GetUserID() const override { return ownId; }
    // Asks the table shared with the other holders of `users`, so it also works after Detach and
    // for users who have left.
    [[nodiscard]] std::uint64_t GetGlobalUserID(std::uint32_t userId) const override { return users->ToGlobal(userId); }

private:
    int RequestAFHandle(std::uint32_t count) override;
    int SendCacheData(std::uint32_t file, std::uint32_t block, std::string_view data) override;
    int SetFirstCacheData(std::uint32_t file, std::uint32_t block) override;
    int CancelCacheData(std::uint32_t file) override;
    int RequestCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t priority, bool directData) override;
    int CancelRequestCacheData(std::uint32_t file) override;
    int ResetFileHandleOwner(std::uint32_t file, bool owner) override;

    void OnRegisterConfirm(std::uint32_t result, std::uint32_t userId, std::uint32_t svrId,
                           const std::vector<ResourceItem> &resources) override;
    void OnUnregisterConfirm(std::uint32_t reason) override;
    void OnResourceUpdate(const std::vector<ResourceUpdate> &updates) override;
    void OnReceiveData(std::uint32_t channel, std::uint32_t source, std::uint32_t flags,
                       const CDataPackage &data) override;
    void OnAFHandle(std::uint32_t firstHandle, std::uint32_t count) override;
    void OnSendCacheDataConfirm(BlockId id, std::uint32_t result) override;
    void OnRequestCacheData(BlockId id, const CDataPackage &data) override;
    void OnChannelSubscribe(bool noSubscriber, std::uint32_t channel) override;
    // Needed because token events name the holder by his session id; the result depends on ownId
    // and on the room id in `users`, so both must be set before tokens are reported.
    std::uint64_t GlobalIdOfHolder(std::uint32_t userId) const override;

    // Names the thread that constructed the session, whichever thread asks.
    std::shared_ptr<CThreadWrapper> GetLastThread() const override { return thread; }

    const std::shared_ptr<CThreadWrapper> thread = CThreadManager::GetCurrentThread();
    const std::uint16_t type;
    const CSmartPointer<CArmSession> m_session; // stays, for senders on other threads
    // Goes from true to false once and never back: a detached session cannot be registered again,
    // and a new object is needed.
    std::atomic<bool> attached = true;
    // Null when the module gave no file sink, and again after Detach; file events are then
    // dropped.
    IFileBlockSink *m_pFileSink = nullptr;
    // Written when a registration succeeds. A later failure does not reset them.
    std::atomic<std::uint32_t> ownId = 0, svrId = 0, rootSvrId = 0;
};
