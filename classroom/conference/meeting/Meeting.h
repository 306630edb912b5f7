#pragma once

#include "classroom/conference/meeting/MeetingSink.h"
#include "classroom/conference/services/HongBao.h"
#include "classroom/conference/services/Upload.h"

#include <memory>

/// The one door to the conference client: Init, Join, and at OnJoinConfirm the room is open. Outside it the room's
/// operations answer UC_ERROR_QUEUE_STOPPED. After the own leave a meeting is spent: make a new one.
class IMeeting : public IMeetingValues
{
public:
    virtual int Init(const MeetingParams &params, const MeetingResources &resources, const CUserInfo &own,
                     IMeetingSink &sink) = 0;
    /// Goes on asking while the load balancer cannot be had.
    virtual int Join(std::uint32_t role, bool invisible) = 0;
    /// `close` ends the conference for all. OnLeaveConfirm follows only when the server had accepted the join.
    virtual int Leave(bool close) = 0;

    virtual int UpdateRosterInfo(const CUserInfo &own) = 0;
    virtual int SetUserRole(std::uint32_t role, std::uint64_t user) = 0;
    virtual int SetUserPrivilege(std::uint64_t privileges, std::uint64_t user) = 0;
    virtual int SetUserStatus(std::uint32_t status, std::uint64_t user) = 0;
    virtual int SetUserSort(std::uint64_t order, std::uint64_t user) = 0;
    virtual int EjectUser(std::uint64_t user) = 0;
    virtual int EjectUserEx(std::uint64_t user, std::uint32_t reason) = 0;
    virtual int Lock(bool lock) = 0;
    virtual int Publish(std::uint32_t first, std::uint32_t second) = 0;
    virtual int Record(std::uint32_t type) = 0;
    virtual int UpdateResource(const MeetingResourceUpdates &updates) = 0;

    /// `flags` is made of SendFlag.
    virtual int SendDataToUser(std::uint64_t user, std::uint32_t flags, std::string_view data) = 0;
    virtual int SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo) = 0;
    /// To the conference's root, or else to its channel.
    virtual int SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo) = 0;

    /// A user id of 0 is made of the number.
    virtual int InvitePhone(const std::string &number, std::uint64_t user, const std::string &name) = 0;
    virtual int CancelPhone(const std::string &number) = 0;
    /// Null outside the room. Whoever holds it keeps it across a rejoin; the sink must live as long, and as the
    /// meeting.
    [[nodiscard]] virtual CSmartPointer<IHongBao> CreateHongbao(const std::string &address, IHongBaoSink &sink) = 0;
    [[nodiscard]] virtual std::unique_ptr<IUploadService> CreateUploadService(const std::string &url,
                                                                              IUploadServiceSink &sink) = 0;

    /// The server's time, in milliseconds.
    [[nodiscard]] virtual std::uint32_t GetCurrentTimeStamp() const = 0;
    [[nodiscard]] virtual std::string GetBroadConfig() const = 0;
    virtual int SetISPNet(const std::string &idcId) = 0;
    /// Answers the ISP code.
    virtual std::uint32_t GetCurrentIDC(std::string &idcId) const = 0;
    /// Of ConfOption. GetOpt leaves the value of one that it does not know, and always answers 0.
    virtual int GetOpt(int option, std::uint32_t &value) = 0;
    virtual int SetOpt(int option, std::uint32_t value) = 0;

protected:
    ~IMeeting() = default;
};

/// On the engine's main thread. Without `pingFirst` the load balancer's address is taken for the server's.
[[nodiscard]] IMeeting *CreateMeeting(bool pingFirst = true);
/// Without leaving first. On the meeting's thread its sinks hear nothing after this call; from another thread it is
/// carried there.
void DestroyMeeting(IMeeting *meeting);
/// Lets the engine's main thread work, for 30 ms at most. To be called every 20 ms.
int HeartBeat();

struct MeetingDeleter {
    void operator()(IMeeting *meeting) const { DestroyMeeting(meeting); }
};
using MeetingPointer = std::unique_ptr<IMeeting, MeetingDeleter>;
