/*
 * Checks how protocol units are written to bytes and read back. A table of layouts drives a round
 * trip and a cut at each length for the unit families, while hex texts written by hand pin down
 * where single fields stand. Further tests cover unknown types, damaged lists, odd values, units
 * too large to send, log lines and dispatch by type. The helpers turn a unit into bytes, spaced
 * hex into bytes, and bytes into a unit of an expected type.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/base/TextUtils.h"
#include "classroom/conference/units/CacheUnits.h"
#include "classroom/conference/units/ConferenceUnits.h"
#include "classroom/conference/units/RoomControlUnits.h"
#include "classroom/conference/units/RoomUnits.h"
#include "classroom/conference/units/SessionUnits.h"
#include "tests/classroom/support/UnitFamilies.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

std::string bytesOf(UnitView unit)
{
    CDataPackage package;
    EXPECT_EQ(Encode(unit, package), UC_OK);
    return package.FlattenPackage();
}

// Spaces are dropped first, so they can group the digits by field without meaning anything. Two
// digits make one byte, and std::stoi throws if a pair does not begin with a hex digit.
std::string fromHex(std::string hex)
{
    std::erase(hex, ' ');
    std::string bytes;
    for (std::size_t at = 0; at < hex.size(); at += 2)
        bytes += char(std::stoi(hex.substr(at, 2), nullptr, 16));
    return bytes;
}

// Reads the bytes with the given family and returns a copy of the unit, since the decoded object
// ends with this function. Another type or a failed decode throws, which fails the test instead of
// following a null pointer.
template <class Unit, class Family = CUcPduBase>
Unit decoded(const std::string &bytes)
{
    const AnyPdu pdu = UnitFamily::decodeAs<Family>(bytes).pdu;
    if (!pdu.As<Unit>())
        throw std::runtime_error("not decoded: " + HexString(bytes));
    return *pdu.As<Unit>();
}

// Silences the log while a test feeds in broken input. The level belongs to a shared instance, so
// the destructor raises it again for the tests that follow.
class Units : public testing::Test
{
protected:
    Units() { CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing); }
    ~Units() override { CLogWrapper::Instance().SetLogLevel(LogLevel::Func); }

    // The item and the hex below describe the same record and have to change together: type in two
    // bytes, id in four, name as a two-byte length and its letters, value in four. Numbers stand
    // low byte first.
    const ResourceItem channel{RESOURCE_CHANNEL, 9, "A", 5};
    const std::string channelHex = "0000 09000000 0100 41 05000000";
};

TEST_F(Units, EachReadsAndWritesItsLayoutAndRefusesLess)
{
    // Notices a layout that was added to or lost from the table, which the loop alone would pass
    // over.
    ASSERT_EQ(conferenceLayouts.size(), 140u);
    for (const UnitFamily &family : unitFamilies) {
        for (const UnitLayout &layout : family.layouts) {
            SCOPED_TRACE(testing::Message() << family.name << ' ' << layout.type);
            const std::string bytes = layout.bytes(family.typeWidth);
            const auto [result, pdu] = family.decode(bytes);
            ASSERT_TRUE(result == UC_OK && pdu);
            EXPECT_EQ(pdu.GetType(), layout.type);
            // The letter c in a layout stands for the channel id, filled with 0x0C0C0C0C; a unit
            // without one must report 0.
            EXPECT_EQ(pdu.GetChannelId(), layout.letters.find('c') == std::string::npos ? 0 : 0x0C0C0C0Cu);
            EXPECT_EQ(HexString(bytesOf(pdu.View())), HexString(bytes));
            // A layout ending in p has five bytes of payload at its end, which the length leaves
            // out.
            EXPECT_EQ(GetLength(pdu.View()), bytes.size() - (layout.letters.ends_with('p') ? 5 : 0));
            // Bytes after the end of a unit must not make it fail.
            EXPECT_EQ(family.decode(bytes + "more bytes").result, UC_OK);

            // The required part may be shorter than the whole. A cut inside it gives the failure
            // of that layout, and a cut behind it is accepted, because trailing fields may be
            // absent. Cuts begin after the type, since without a type there is no layout to judge
            // by.
            const std::size_t required = layout.bytes(family.typeWidth, true).size();
            for (std::size_t cut = family.typeWidth; cut < bytes.size(); ++cut)
                ASSERT_EQ(family.decode(bytes.substr(0, cut)).result, cut < required ? layout.failure : UC_OK) << cut;
        }
    }
}

// The round trip above would still pass if two fields of the same size were swapped in both
// reading and writing. Here the fields get different numbers and the bytes are spelled out, so
// such a swap shows.
TEST_F(Units, FieldsStandWherePeersExpectThem)
{
    const CUserInfo user{1, 2, 3, 4, 5, 6, 7, 8, 9, "n", "d"};
    const std::string userHex = "01000000 0200000000000000 03 0400000000000000 05000000 06000000 07000000"
                                "0800000000000000 0900000000000000 01006e 010064";
    // Both sides go through HexString, so spaces and the case of the digits in the expected text
    // do not matter.
    const auto expect = [](UnitView unit, const std::string &hex) {
        EXPECT_EQ(HexString(bytesOf(unit)), HexString(fromHex(hex)));
    };
    // The provider code 0x105 is sent as the single byte 05. A default resource has the type ff00
    // and an id and a value of ffffffff; in the conference's list its extra text follows, while
    // the room's list has none.
    expect(CUcSvrJoinConfRqst{.confId = "i",
                              .confName = "n",
                              .password = "p",
                              .siteId = 1,
                              .confLicences = 2,
                              .panelists = 3,
                              .userId = 4,
                              .ispCode = 0x105,
                              .serviceType = 6,
                              .topServer = "t",
                              .connectServer = "c",
                              .startTime = 7,
                              .endTime = 8,
                              .confFlag = 9,
                              .confResources = {{.extra = "x"}},
                              .roomResources = {channel},
                              .user = user},
           "6e00 01 010069 01006e 010070 0100000000000000 02000000 03000000 0400000000000000 05 06 010074 010063"
           "07000000 08000000 09000000 64000000 0100 0100 ff00 ffffffff 0000 ffffffff 010078 0100"
               + channelHex + "01" + userHex);
    // The count of the conference's resources, 0200, stands before the room's fields, but the two
    // resources themselves come last, after the addresses.
    expect(CUcSvrJoinConfRspn{.result = 1,
                              .nodeId = 2,
                              .confChannelId = 3,
                              .confRootId = 4,
                              .roomId = 5,
                              .roomSvrId = 6,
                              .addresses = {"a"},
                              .confResources = {channel, channel}},
           "6f00 01000000 02000000 03000000 04000000 0200 05000000 06000000 0000 0100 010061" + channelHex
               + channelHex);
    expect(CUcSvrLeaveConfRspn{.reason = 1, .channelId = 2, .result = 3, .nodeId = 4},
           "7100 01000000 02000000 00000000 03000000 00 04000000");
    expect(CUcRosterNotifyRoom{.source = 1, .channelId = 2, .updates = {{UT_MODIFY, user}}},
           "e700 01000000 02000000 0100 02" + userHex);
    expect(CUcSvrRoomCreateSessNotify{.sessions = {{.svrId = 1, .rootSvrId = 2, .word = 3, .sessionType = 4}}},
           "e800 00000000 00000000 0100 01000000 02000000 03000000 0400");
    // The value named second goes out before the one named first.
    expect(CUcSvrRoomPublish_Rspn{.second = 2, .first = 1}, "fb00 00000000 00000000 02000000 00000000 01000000");
    expect(CUcSvrRoomToken_Rspn{.name = "n", .description = "d", .set = true, .result = 2, .requester = 3},
           "ff00 00000000 00000000 01006e 010064 01000000 02000000 03000000 00000000");
    // The requester stands before the name here, but after the result in the room's answer above,
    // so the two layouts cannot share their code unchanged.
    expect(CUcSvrSessToken_Rspn{.requester = 3, .name = "n", .description = "d", .set = true, .result = 2},
           "1104 00000000 00000000 03000000 00000000 01006e 010064 01000000 02000000");
    expect(CUcSvrSessRegisterRspn{.source = 1, .channelId = 2, .userId = 3, .sessionValue = 4, .result = 9},
           "f403 01000000 02000000 03000000 04000000 00000000 0000 09000000 0000");
    expect(
        CUcSvrSessSendCacheData{
            .fileHandle = 1, .blockId = 2, .position = 3, .blockLength = 4, .data = CDataPackage("hi")},
        "fe03 00000000 01000000 02000000 03000000 04000000 6869");
    expect(CUcSvrRequestCacheDataRqstEx{.source = 1, .fileHandle = 2, .blockId = 3, .priority = 4},
           "0b04 01000000 02000000 03000000 00000000 00000000 04 01");
    expect(CUcRoomModuleReqestforotherSequencerqst{1, 2, true, {.userId = 3, .key = "k", .data = "d", .itemType = 4}},
           "2200 01000000 02000000 01000000 03000000 ffffffff 01006b 010064 04");
    // Width and height take two bytes each: 640 is 0x280, sent as 80 02, and 480 is 0x1E0, sent as
    // e0 01. The last number takes four.
    expect(CUcAvModuleVideoParamForce{.channelId = 1, .width = 640, .height = 480, .rateAndQuantiser = 0x20F},
           "0d 01000000 8002 e001 0f020000");
    expect(CUcLiveOnDemandLiveFile{uc_live_on_demand_opt_pause, 5, "a"}, "d507 0300 05000000 010061 01000000");
    // The owner 300 is 0x12C and is sent as the single byte 2c, while the answer below gives its
    // owner two bytes. The service type takes two bytes here and one in the join request.
    expect(CAlbUserPingCreateRequest{.ping = {.siteId = 1,
                                              .confId = "i",
                                              .confName = "n",
                                              .password = "p",
                                              .serviceType = 2,
                                              .userId = 3,
                                              .idcSelector = "s",
                                              .ipOwner = 300},
                                     .mainIdc = "m",
                                     .siteLicences = 4,
                                     .startTime = 5,
                                     .endTime = 6,
                                     .isHost = true},
           "0735 0100000000000000 010069 01006e 010070 0200 0300000000000000 010073 2c 00 01006d"
           "04000000 05000000 06000000 01");
    expect(CAlbPingResponseEx{.response = {.connectServer = "c", .topServer = "t"},
                              .ipOwner = 1,
                              .idcId = "i",
                              .configuration = "x",
                              .hostId = "h",
                              .otherServers = "o"},
           "0a35 00000000 010063 010074 0100 010069 010078 010068 01006f");
    // The type is the single byte 0x28, which is 40, and the upload type 0x8005 takes four bytes.
    expect(CUpLoadRequestExPdu{.siteId = 1,
                               .userId = 2,
                               .fileName = "f",
                               .fileSize = 3,
                               .confId = "c",
                               .albAddress = "a",
                               .typed = true,
                               .uploadType = 0x8005,
                               .description = "d"},
           "28 0100000000000000 0200000000000000 010066 03000000 010063 0000 010061 01 05800000 010064");
}

// Some families answer an unknown type with an error and others with 0 and no unit, so a result of
// 0 alone does not mean that there is a unit. The bytes 006e are the join request's type in the
// wrong order and read as 0x6E00.
TEST_F(Units, UnknownTypesGiveNoUnit)
{
    struct Case {
        std::size_t family;
        const char *hex;
        int result;
    };
    for (auto [family, hex, result] : {Case{0, "", 10011},
                                       {0, "006e", 10011},
                                       {0, "8000", 10011},
                                       {1, "", 0},
                                       {1, "3000", 0},
                                       {2, "06", 0},
                                       {2, "10", 10011},
                                       {3, "d807", 0},
                                       {4, "0635", 10001},
                                       {5, "2a", 10001}}) {
        const auto answer = unitFamilies[family].decode(fromHex(hex));
        EXPECT_EQ(answer.result, result) << hex;
        EXPECT_FALSE(answer.pdu) << hex;
    }
}

TEST_F(Units, DamagedListsAreTreatedByType)
{
    std::string roster = bytesOf(CUcRosterNotifyRoom{.updates = {{}, {}, {UT_ADD, {.name = "third"}}}});
    // Takes away the two length bytes of the empty user data and the last letter of the name, so
    // the third update is damaged and the first two are kept.
    roster.resize(roster.size() - 3);
    EXPECT_EQ(decoded<CUcRosterNotifyRoom>(roster).updates.size(), 2u);

    // The name claims 0x7FFF bytes, far more than follow. One type keeps what was read up to
    // there, the id 7, and fills the third update with defaults, as nothing can be read after the
    // failure. The other type refuses the same bytes.
    const std::string tooLong = "00 0000 07000000 ff7f";
    const std::string three = "00000000 00000000 0300 00" + channelHex + tooLong + "00" + channelHex + "00000000";
    EXPECT_THAT(decoded<CUcSvrSessUpdateResourceRspn>(fromHex("f903" + three)).updates,
                testing::ElementsAre(ResourceUpdate{UT_ADD, channel}, ResourceUpdate{UT_ADD, {RESOURCE_CHANNEL, 7}},
                                     ResourceUpdate{}));
    EXPECT_EQ(unitFamilies[0].decode(fromHex("dd00" + three)).result, UC_ERROR_FAILURE);

    std::string join = bytesOf(CUcSvrJoinConfRqst{.roomResources = {channel, channel}});
    // The cut reaches into the last room resource, so it is the reading of that record that fails.
    join.resize(join.size() - 2);
    EXPECT_EQ(unitFamilies[0].decode(join).result, UC_ERROR_FAILURE); // the record's code, not the request's
}

TEST_F(Units, CountsAreBelievedAsFarAsTheBytesReach)
{
    // The count says 65535 but the bytes hold one resource, and one is what comes out.
    EXPECT_EQ(decoded<CUcSvrRegisterRoomRspn>(fromHex("d300" + std::string(40, '0') + "ffff" + channelHex)).resources,
              std::vector{channel});
    const auto definitions = [](const std::string &hex) {
        return decoded<CUcRoomModuleCreateSequencenotify, CUcRoomModulePduBase>(fromHex(hex)).definitions.size();
    };
    const std::string one(40, '0');
    // 0x7FFFFFFF is a huge count, limited by the 20 bytes of the one definition present.
    // 0xFFFFFFFF is -1 as a signed number and gives an empty list, and so does a missing count.
    EXPECT_EQ(definitions("0c00 ffffff7f" + one), 1u);
    EXPECT_EQ(definitions("0c00 ffffffff" + one), 0u);
    EXPECT_EQ(definitions("0c"), 0u);
}

TEST_F(Units, OddValuesMeanWhatPeersMean)
{
    const std::string head = "00000000 00000000";
    // The value 2 in the field set means false in this answer but true in the list below, so the
    // two must not be read by the same rule.
    EXPECT_FALSE(decoded<CUcSvrSessToken_Rspn>(fromHex("1104" + head + head + "0000 0000 02000000 00000000")).set);
    EXPECT_TRUE(decoded<CUcSvrSessTokenListNotify>(fromHex("1204" + head + "0100 0000 0000 02000000 00000000"))
                    .tokens.at(0)
                    .set);
    EXPECT_FALSE((decoded<CUcRoomModuleCreateSequencenotify, CUcRoomModulePduBase>(
                      fromHex("0c00 01000000" + head + head + "ffffffff"))
                      .definitions.at(0)
                      .flag));
    // The bytes end before the result, which then reads as 10009 and not as success.
    EXPECT_EQ((decoded<CUcRoomModuleRequestSequencerspn, CUcRoomModulePduBase>(fromHex("2100 01000000")).result),
              10009u);
    // Data after a result other than 0 is ignored.
    EXPECT_TRUE(
        decoded<CUcSvrRequestCacheDataRspn>(bytesOf(CUcSvrRequestCacheDataRspn{.result = 1}) + "x").data.empty());
    EXPECT_EQ(decoded<CUcSvrQueryUserIdRspn>(fromHex("fb03" + head + "3412")).id, 0x1234u);
}

TEST_F(Units, WhatDoesNotFitTheWireIsNotSentInPart)
{
    // 40000 letters are too long for a text on the wire, and 65536 sessions are one more than a
    // two-byte count can express. The shared package must still be empty afterwards, so a failed
    // unit leaves no beginning behind.
    const std::string huge(40000, 'x');
    CDataPackage package;
    EXPECT_EQ(Encode(CUcSvrBindDataChannRqst{1, huge}, package), UC_ERROR_WRONG_STATE);
    EXPECT_EQ(Encode(CUcRosterNotifyRoom{.updates = {{UT_MODIFY, {.userData = huge}}}}, package), UC_ERROR_FAILURE);
    EXPECT_EQ(Encode(CUcSvrRoomCreateSessNotify{.sessions = std::vector<CSessionInfo>(65536)}, package),
              UC_ERROR_FAILURE);
    EXPECT_TRUE(package.empty());

    CUserInfo own{.name = huge};
    CUcSvrJoinConfRqst join;
    // Cuts the name to 1024 bytes in the caller's object too. The length is 62 for the request
    // with empty texts and lists, 53 for the user's fixed fields and two text lengths, and 1024
    // for the name.
    join.SetUser(own);
    EXPECT_EQ(GetLength(join), 62u + 53 + 1024);
    EXPECT_EQ(own.name.size(), 1024u);
}

TEST_F(Units, LogLinesShowNoSecrets)
{
    // The line break in the name becomes a dot, so a unit stays on one line, and the token's value
    // 77 is masked.
    EXPECT_EQ(Describe(CUcSvrCreateRoomRqst{1, 2, 3, {{RESOURCE_TOKEN, 4, "a\n", 77}}}),
              "114 1 2 3 1 {4 4 \"a.\" ***}");
    for (const std::string &line : {Describe(CUcSvrJoinConfRqst{.password = "hush"}),
                                    Describe(CAlbUserPingCreateRequest{.ping{.password = "hush"}}),
                                    Describe(CUcSvrRoomInviteTeleUser{.phoneNumber = "hush"}),
                                    Describe(CUcSvrSessAppData{.data = CDataPackage("hush")})})
        EXPECT_THAT(line, Not(HasSubstr("hush")));
}

TEST_F(Units, AHandlerGetsOnlyItsTypes)
{
    const CUcPduBase pdu(CUcSvrSessUserData_Rspn{.key = "k"});
    std::string seen;
    const auto handler = [&](const auto &unit) { seen += std::to_string(unit.type) + unit.key; };
    // The unit's type is not in the list, so the handler must not run. The text compared below has
    // one entry, which shows that it ran once in total.
    EXPECT_FALSE(pdu.Dispatch<CUcSvrRoomUserData_Rspn>(handler));
    EXPECT_TRUE((pdu.Dispatch<CUcSvrRoomUserData_Rspn, CUcSvrSessUserData_Rspn>(handler)));
    EXPECT_EQ(seen, "1044k");
}

} // namespace
