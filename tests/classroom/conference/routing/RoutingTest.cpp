/*
 * Checks how the conference routes units to channels, keeps its joins and leaves in step with the
 * server, and reports blocking and bandwidth. The fixture is the callback of the channels it joins
 * and notes the source of each unit, which serves as a tag to tell units apart.
 */
#include "tests/classroom/conference/ConferenceTest.h"

#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/SessionUnits.h"

namespace {

class RoutingTest : public RouterTest, protected IChannelCallback
{
protected:
    int arrive(std::uint32_t channel, std::uint32_t source = 0, std::size_t length = 0)
    {
        return conference->channels.HandleRoomData(
            CUcPduBase(CUcSvrSessAppData{source, channel, 0, CDataPackage(std::string(length, 'x'))}));
    }
    void OnChannelData(const CUcPduBase &pdu) override { heard.push_back(pdu.As<CUcSvrSessAppData>()->source); }

    std::vector<std::uint32_t> heard;
};

TEST_F(RoutingTest, HoldsEarlyUnitsForTwentySecondsAndOnlySoMany)
{
    conference->channels.StartHolding();
    for (const auto &[channel, source] : {std::pair(5, 1), {6, 2}, {5, 3}})
        EXPECT_EQ(arrive(channel, source), UC_OK);
    // The limit is checked before a unit is added: 40 << 20, or 41,943,040 bytes, still gets in,
    // and after that even an empty unit is refused.
    EXPECT_EQ(arrive(7, 0, 40 << 20), UC_OK);
    EXPECT_EQ(arrive(7), UC_ERROR_NOT_FOUND);
    pass(19s);
    // Channel 5 is joined at 19 s and gets its units in their order. At 21 s the holding is over,
    // so channel 6 gets nothing, though unit 2 was held for it.
    conference->JoinChannel(1, 5, "five", *this);
    conference->channels.FlushPendingRoomData();
    EXPECT_THAT(heard, ElementsAre(1, 3));
    pass(2s);
    EXPECT_EQ(arrive(6), UC_ERROR_NOT_FOUND);
    conference->JoinChannel(1, 6, "six", *this);
    conference->channels.FlushPendingRoomData();
    EXPECT_THAT(heard, ElementsAre(1, 3));
}

TEST_F(RoutingTest, AChannelLastsFromItsRequestToItsRefusalOrItsConfirmedLeave)
{
    for (const std::uint32_t channel : {5, 5, 6, 7})
        conference->JoinChannel(1, channel, "name", *this);
    EXPECT_EQ(wire->take<CUcSvrMcuJoinChannRqst>().size(), 3u);
    // Once confirmed, channel 5 survives a later refusal and a leave that nobody requested;
    // channel 6, refused at its first answer, is gone.
    conference->channels.ConfirmJoin(5, 0);
    conference->channels.ConfirmJoin(5, 1);
    conference->channels.ConfirmJoin(6, 1);
    conference->channels.RemoveChannel(5, true); // nobody has asked for that
    conference->LeaveChannel(1, 7);
    EXPECT_EQ(arrive(7), UC_OK);
    conference->channels.RemoveChannel(7, true);
    EXPECT_THAT((std::vector{arrive(5), arrive(6), arrive(7)}),
                ElementsAre(UC_OK, UC_ERROR_NOT_FOUND, UC_ERROR_NOT_FOUND));

    // Joined with false, channel 1 causes no leave request when all channels of the user are left.
    conference->JoinChannel(1, 1, "", *this, false);
    conference->LeaveUserChannels(1);
    const auto leaves = [](std::uint32_t channel) {
        return testing::Field(&CUcSvrMcuLeaveChannRqst::channelId, channel);
    };
    EXPECT_THAT(wire->take<CUcSvrMcuLeaveChannRqst>(), ElementsAre(leaves(7), leaves(5)));
}

TEST_F(RoutingTest, TellsOnceThatItIsBlockedAndOnceThatItIsFree)
{
    std::vector<bool> reports;
    conference->blockingChanged = [&](bool blocked) { reports.push_back(blocked); };
    wire->writable = false;
    for (int i = 0; i < 2; ++i)
        conference->SendData(CDataPackage("x"), 1);
    for (int i = 0; i < 2; ++i)
        conference->OnSend();
    EXPECT_THAT(reports, ElementsAre(true, false));
}

TEST_F(RoutingTest, MeasuresBandwidthBeyondThirtyTwoBits)
{
    // 1,000,000 bytes are 8,000,000 bits, over 2 s 4,000,000 a second. The next figure waits for a
    // full five seconds: 5000 bytes are 40,000 bits, which makes 8000.
    conference->CountReceived(1'000'000);
    pass(2s);
    EXPECT_EQ(conference->GetBandwidth(false), 4'000'000u); // at once, while there is no figure
    conference->CountReceived(5000);
    pass(4s);
    EXPECT_EQ(conference->GetBandwidth(false), 4'000'000u);
    pass(1s);
    EXPECT_EQ(conference->GetBandwidth(false), 8000u);
}

} // namespace
