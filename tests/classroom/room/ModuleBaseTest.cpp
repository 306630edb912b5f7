#include "tests/classroom/room/LessonTest.h"

namespace {

// A module on the session of a type that no real one has, in a meeting of its own.
class Plain final : public ModuleBase, public IFileBlockSink, private IMeetingSink
{
public:
    Plain(Party &party, const std::string &balancer) : ModuleBase(party->GetRoom()), party(party)
    {
        meeting->Init({.confId = "c1", .password = "secret", .userId = 5, .albAddress = balancer}, {},
                      {.m_dwUserID = 5}, *this);
    }

    using ModuleBase::blocks, ModuleBase::failover, ModuleBase::m_defChan4All, ModuleBase::resources;
    using ModuleBase::SendCacheData, ModuleBase::SendData, ModuleBase::SendDataToGroup, ModuleBase::SendDataToUser;

    const MeetingPointer meeting{CreateMeeting()};

private:
    void OnJoinConfirm(std::uint32_t, const MeetingResources &) override {}
    void OnLeaveConfirm(std::uint32_t) override {}
    void OnLeaveIndication(std::uint32_t) override {}
    void OnSessionIndication(std::uint32_t, CSmartPointer<IMeetingSession> given, bool) override { Init(given); }

    void OnReceiveData(std::uint32_t, std::uint64_t, std::string_view data) override { party.note("to me", data); }
    void OnReceiveAppData(std::uint32_t, std::uint64_t, std::uint32_t, std::string_view data) override
    {
        party.note("to all", data);
    }
    void OnAFHandle(std::uint32_t handle, std::uint32_t) override { EXPECT_TRUE(SendCacheData(handle, 0, "block")); }
    void OnSendCacheData(std::uint32_t, std::uint32_t, std::uint32_t result) override { party.note("stored", result); }
    void OnRequestCacheData(std::uint32_t, std::uint32_t, std::string_view) override {}

    Party &party;
};

using Modules = LessonTest;

TEST_F(Modules, WorkFromTheirRegistrationToItsEnd)
{
    classroom.sessions = {9};
    playAlone([&](Party &tess) {
        Plain module(tess, server->tcpBalancer());
        module.OnRegisterConfirm(0x1001, {{0, "GEN_SESS_DEF_CHANN_A", 0, 7}}, nullptr);
        EXPECT_TRUE(module.failover);
        EXPECT_EQ(module.m_defChan4All, 0u);

        module.meeting->Join(ROLE_ATTENDEE, false);
        ASSERT_TRUE(pumpUntil([&] { return module.IsReady(); }));
        EXPECT_EQ(module.SendData(module.m_defChan4All, DATA_CODED, "a", true), UC_OK);
        EXPECT_EQ(module.SendDataToUser(5, DATA_CODED, "b"), UC_OK);
        EXPECT_EQ(module.SendDataToUser(5, DATA_CODED, ""), UC_ERROR_FAILURE);
        EXPECT_TRUE(module.resources.SetText(40, "c", 5));
        module.blocks->RequestAFHandle(1);
        EXPECT_TRUE(tess.hears("to all a") && tess.hears("to me b") && tess.hears("stored 0"));

        module.meeting->Leave(false);
        ASSERT_TRUE(pumpUntil([&] { return !module.IsReady(); }));
        EXPECT_EQ(module.SendData(1, DATA_CODED, "a"), UC_ERROR_FAILURE);
        EXPECT_FALSE(module.SendDataToGroup(DATA_CODED, "a") || module.SendCacheData(1, 0, "a")
                     || module.resources.Find(40));
    });
}

} // namespace
