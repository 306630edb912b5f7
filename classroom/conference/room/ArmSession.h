/*
 * Declares the session that a room's user talks through: calls go in, and results come back
 * through a sink given to Init. It has to be made on the conference's thread, which it remembers
 * and to which SendData brings packages from other threads. The conference state and the cache are
 * shared with others, while the sink and the observer are plain pointers that it does not own.
 */
#pragma once

#include "classroom/conference/cache/ArmCacheMgr.h"
#include "classroom/conference/room/DataObserver.h"
#include "classroom/conference/room/SendPacer.h"
#include "classroom/conference/room/UCSessionSink.h"
#include "classroom/conference/units/SessionUnits.h"

// The bandwidth can only be set and the root server's id only be read; the opposite call answers
// UC_ERROR_NOT_IMPLEMENTED.
enum SessionOption { SESS_OPT_MAX_SEND_BW = 513, SESS_OPT_ROOT_SVR_ID = 514 };

/// The channels of one kind of traffic in a room, such as chat, documents or voice. It lives on the conference's
/// thread, but for SendData.
class CArmSession final : public CReferenceControlTimerDeleteT<>, public IChannelCallback
{
public:
    CArmSession(const CSessionInfo &info, std::uint32_t roomUserId, std::shared_ptr<ConferenceState> conference,
                CSmartPointer<CArmCacheMgr> cache);

    /// Null takes the sink away, and makes room for another.
    int Init(IUCSessionSink *sink);
    // Needs Init before it. The outcome comes through the sink's OnRegisterConfirm, not through
    // the result, which covers only the sending.
    int Register();
    // The session ends when the answer arrives, with OnUnregisterConfirm.
    int Unregister(std::uint32_t reason);

    int UpdateResource(const std::vector<ResourceUpdate> &updates);
    int QueryUserId(std::uint32_t id);
    // Replaces the low byte of the user id by 21 plus the type: 0x1234 with type 3 gives 0x1200 +
    // 24 = 0x1218. A type above 234 would carry into the higher bits.
    [[nodiscard]] std::uint32_t GetInSessionId(std::uint32_t userId) const { return (userId & ~0xffu) + 21 + type; }
    /// From another thread it answers 0 once the pacing lets the package pass.
    int SendData(std::uint32_t destination, std::uint32_t flags, const CDataPackage &data, bool toSelfToo);
    /// The bandwidth is in kilobits a second.
    int SetOpt(int option, std::uint32_t value);
    int GetOpt(int option, std::uint32_t &value) const;

    int SetUserData(const std::string &key, const std::string &value);
    int SetUserDataValue(const std::string &key, std::uint64_t value);
    int SetToken(const std::string &name, bool set, const std::string &description, bool clientOwner);

    int RequestAFHandle(std::uint32_t count);
    // The cache serves several sessions, so the pair of user id and type tells it which one is
    // sending.
    int SendCacheData(BlockId id, const CDataPackage &data) { return cache->SendCacheData({userId, type}, id, data); }
    int SetFirstCacheData(BlockId id) { return cache->SetFirstCacheData(id); }
    int CancelCacheData(std::uint32_t file) { return cache->CancelCacheData(file); }
    /// A block that is here is reported inside the call.
    int RequestCacheData(BlockId id, std::uint32_t priority, bool directData);
    int CancelRequestCacheData(std::uint32_t file) { return cache->CancelRequestCacheData(file); }
    int ResetFileHandleOwner(std::uint32_t file, bool owner);

    /// For the room.
    void OnChannelData(const CUcPduBase &pdu) override;
    void OnRoomUnregister(std::uint32_t reason);
    // Not owned. Unregister and the end of the session clear it, so it must be set again for the
    // next registration.
    IDataObserver *observer = nullptr;

private:
    // The order counts, as Unregister compares with less-than.
    enum Status { SESS_STATUS_NONE, SESS_STATUS_INIT, SESS_STATUS_REGISTERING, SESS_STATUS_OPEN };

    // Private, so that nobody deletes a session directly or puts one on the stack; its references
    // decide when it goes.
    ~CArmSession() override;
    std::shared_ptr<CThreadWrapper> GetLastThread() const override { return thread; }
    int SendData_i(std::uint32_t destination, std::uint32_t flags, const CDataPackage &data, bool toSelfToo);
    void End(std::uint32_t reason);
    void FollowChannel(const ResourceUpdate &update);
    void SetSubscribed(std::uint32_t channel, bool subscribed);
    void ReportBlock(BlockId id);

    void Handle(const CUcSvrSessRegisterRspn &answer);
    void Handle(const CUcSvrSessUnRegisterRspn &answer);
    void Handle(const CUcSvrSessAppData &unit);
    void Handle(const CUcSvrSessUpdateResourceRspn &answer);
    void Handle(const CUcSvrQueryUserIdRspn &answer);
    void Handle(const CUcSvrSessAFHandleRspn &answer);
    void Handle(const CUcSvrSessSendCacheDataRspn &answer);
    void Handle(const CUcSvrRequestCacheDataRspn &piece);
    void Handle(const CUcSvrRequestCacheDataRspnEx &answer);
    void Handle(const CUcSvrSessionVideoSubChangNotify &notice) { SetSubscribed(notice.videoChannel, notice.sub); }
    void Handle(const CUcSvrSessToken_Rspn &answer) { ReportTokenAnswer(m_pSink, userId, answer); }
    void Handle(const CUcSvrSessTokenListNotify &list);
    void Handle(const CUcSvrSessUserData_Rspn &answer);
    void Handle(const CUcSvrSessUserDataListNotify &list);
    void Handle(const CUcSvrSpeakerChannNumNotify &notice);

    // Taken while the object is being constructed, so the constructing thread becomes the
    // session's own.
    const std::shared_ptr<CThreadWrapper> thread = CThreadManager::GetCurrentThread();
    const std::shared_ptr<ConferenceState> conference;
    const CSmartPointer<CArmCacheMgr> cache;
    const std::uint16_t type;
    const std::uint32_t roomUserId, rootSvrId;
    // Starts as the server id from the session's info and becomes the session value once
    // registration succeeds.
    std::uint32_t m_dwSvrID;
    // 0 until the first successful registration.
    std::uint32_t userId = 0;
    IUCSessionSink *m_pSink = nullptr;
    Status m_status = SESS_STATUS_NONE;
    // Answers to QueryUserId by the id that was asked for; they are kept as long as the session
    // lives.
    std::map<std::uint32_t, std::uint32_t> queriedIds;
    std::map<std::uint32_t, bool> watched; // whether a channel has viewers; one that is not here takes everything
    // Asked by SendData on the caller's thread, so it can be reached from more than one.
    SendPacer pacer;
    // Atomic because a notice writes it on the session's thread while SendData may read it on
    // another.
    std::atomic<bool> singleSpeaker = true;
};
