#pragma once

#include "classroom/room/routine/IRoutine.h"
#include "tests/classroom/support/pumpUntil.h"

#include <gmock/gmock.h>

#include <mutex>
#include <sstream>

/// The application of one process in a lesson: it sets itself as the sink of the room and of red envelopes, writes down
/// what it hears, a line an event, and keeps the settings. The sinks of modules write into it with note().
class Party : public IRoomEvent, public IHongbaoEvent
{
public:
    using Result = testing::AssertionResult;

    /// `line` is a socket to the other party, if there is one.
    explicit Party(int line = -1);
    virtual ~Party() { RoutineRelease(); }

    IRoutine *operator->() const { return RoutineInstance(); }
    /// For the routine that follows a release.
    void attach();
    /// Launches from `ini`, and waits until he is in the room and its roster.
    [[nodiscard]] Result joins();

    /// On any thread. The values are joined by blanks.
    void note(const auto &first, const auto &...more)
    {
        std::ostringstream text;
        text << first;
        ((text << ' ' << more), ...);
        add(text.str());
    }
    /// Waits for that line, and takes it. A '*' at its end stands for any rest.
    [[nodiscard]] Result hears(const std::string &wanted);
    [[nodiscard]] Result hearsAll(std::initializer_list<std::string> lines);
    /// Hears of the loss of the link, skips the pause, and hears that line.
    [[nodiscard]] Result rejoins(const std::string &confirmation);
    [[nodiscard]] std::size_t count(const std::string &wanted) const;
    void forget();

    /// Puts the clock of this process forward, and that of the server with the organizer's.
    static void skip(EngineClock::duration time);

    /// Beside the classroom. `meet` returns when both have come to it; false when the other has ended.
    void say(const std::string &text) const;
    [[nodiscard]] std::optional<std::string> listen() const;
    [[nodiscard]] bool meet() const;

    std::string ini;
    std::map<std::string, std::string> settings{{"app.platform", "phone"}, {"app.version", "1.5.0.0"}};
    std::function<void(const std::string &line)> whenHeard; // inside the event

private:
    using Text = const std::string &;
    void add(const std::string &text);

    void OnRoomConnect(bool ok) override { note("launched", ok); }
    void OnRoomJoinConfirm(int result, UserId own, bool rebooted) override { note("joined", result, own, rebooted); }
    void OnRoomLeaveIndication(LeaveReason reason) override { note("left", reason); }
    void OnRoomReconnecting() override { note("reconnecting"); }
    void OnRoomLock(bool lock) override { note("lock", lock); }
    void OnRoomPublish(STATE state) override { note("publish", int(state)); }
    void OnRoomRecord(STATE state) override { note("record", int(state)); }
    void OnRoomData(Text key, std::int64_t value) override { note("data", key, value); }
    void OnUserJoin(const UserInfo &user) override { note("user", user.userId, user.name, user.role); }
    void OnUserUpdate(const UserInfo &user, UserUpdate what) override;
    void OnUserLeave(UserId user) override { note("gone", user); }
    void OnRoomBroadcastMsg(Text notice) override { note("notice", notice); }
    void OnRollcall(std::int32_t seconds) override { note("rollcall", seconds); }
    void OnRollcallAck(UserId user) override { note("present", user); }
    void OnHandUp(UserId user, Text extra) override { note("hand up", user, '(' + extra + ')'); }
    void OnHandDown(UserId user) override { note("hand down", user); }
    void OnRoomSendLog() override { note("send log"); }
    void OnTelSysStatus(bool canCall) override { note("telephone", canCall); }
    void OnTelCallStatus(Text number, std::uint32_t status, std::uint32_t call) override
    {
        note("call", number, status, call);
    }
    bool OnSettingQueryNumber(Text key, std::int32_t &value) override;
    void OnSettingQueryString(Text key, std::string &value) override
    {
        value = settings.contains(key) ? settings[key] : "";
    }
    void OnSettingSaveNumber(Text key, std::int32_t value) override { OnSettingSaveString(key, std::to_string(value)); }
    void OnSettingSaveString(Text key, Text value) override
    {
        settings[key] = value;
        note("setting", key, value);
    }
    void OnUpgradeNotify(Text url) override { note("upgrade", url); }
    void OnNetworkReport(std::uint32_t level) override { note("network", level); }
    void OnMeetingOptionReport(std::uint32_t, std::uint32_t) override { note("bandwidth"); }
    void OnLottery(int command, Text winners) override { note("lottery", command, winners); }
    void OnRoomWebLayoutChange(std::int32_t layout) override { note("layout", layout); }
    void OnRoomWebHasUserQuantity(bool push) override { note("push quantity", push); }
    void OnRoomWebHasUserlist(bool push) override { note("push list", push); }

    void OnHongbaoCreate(int result, Text id) override { note("envelope made", result, id); }
    void OnHongbaoGrab(int result, Text id, std::uint32_t amount) override
    {
        note("envelope taken", result, id, amount);
    }
    void OnHongbaoQueryList(const std::vector<CHongbaoInfo> &list) override { note("envelopes", list.size()); }
    void OnHongbaoQueryGrabList(Text id, const std::vector<CGrabInfo> &list) override
    {
        note("grabs", id, list.size());
    }
    void OnHongbaoQuerySelfGrabList(const std::vector<CUserGrabInfo> &list) override { note("own grabs", list.size()); }
    void OnHongbaoQueryBalance(bool ok, std::uint32_t balance) override { note("balance", ok, balance); }
    void OnHongbaoComing(const CHongbaoInfo &it) override
    {
        note("envelope", it.id, it.userId, it.userName, it.type, it.toUserId, it.comment);
    }
    void OnHongbaoGrabbed(Text id, const CGrabInfo &grab, std::int32_t type) override
    {
        note("grabbed", id, grab.userId, grab.amount, type);
    }
    void OnQueryTipTotalAmount(int result, std::uint32_t amount) override { note("tips", result, amount); }
    void OnQueryTipTopList(int result, const std::vector<TipEntry> &list) override
    {
        note("tippers", result, list.size());
    }
    void OnTipNotify(const TipEntry &tip, std::uint32_t total) override { note("tip", tip.userId, tip.total, total); }

    const int line;
    mutable std::mutex mutex;
    std::vector<std::string> heard;
};

/// When this returns, the server has dealt with all that he has asked before, and he has heard what came of it.
[[nodiscard]] Party::Result settles(Party &party);
