#include "classroom/net/tp/TPPdu.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace std::string_literals;

namespace {

const std::string letters(300, 'x');

// One of each type, with bytes as peers send them.
const std::vector<std::pair<CDataPackage, std::string>> units = {
    {EncodePdu(CTPPduConnReq{.payload = CDataPackage("room"s)}), "\x00\x04room"s},
    {EncodePdu(CTPPduConnResp{.value = 7}), "\x01\x07\0\0\0"s},
    {EncodePdu(CTPPduDisconnReq{.reason = UC_ERROR_TIMED_OUT}), "\x02\x1e\x27\0\0"s},
    {EncodePdu(CTPPduKeepalive()), "\x03"s},
    {EncodeData(CDataPackage("abc"s)),
     "\x04\x03"
     "abc"s},
    {EncodeData(CDataPackage(letters.substr(0, 255))), "\x04\xff"s + letters.substr(0, 255)},
    {EncodeData(CDataPackage(letters.substr(0, 256))), "\x05\0\x01\0\0"s + letters.substr(0, 256)},
    {EncodePdu(CTPPduRTT<TP_PDU_RTT_REQ>{.timestamp = 0x01020304}), "\x06\x04\x03\x02\x01"s},
    {EncodePdu(CTPPduRTT<TP_PDU_RTT_RESP>{.timestamp = 1}), "\x07\x01\0\0\0"s},
    {EncodePdu(CTPPduRUDPData{.number = 5, .payload = CDataPackage("ab"s)}), "\x08\x05\0\0\0\x02\0ab"s},
    {EncodePdu(CTPPduRUDPDataSplitFirst{.number = 5, .total = 9, .payload = CDataPackage("ab"s)}),
     "\x09\x05\0\0\0\x02\0\x09\0\0\0ab"s},
    {EncodePdu(CTPPduNACK(true, std::vector<std::uint32_t>{3, 5})), "\x0a\x01\x02\x03\0\0\0\x05\0\0\0"s},
    {EncodePdu(CTPPduNACK(false, {})), "\x0a\0\0"s},
    {EncodePdu(CTPPduACK{.number = 6, .ackOnly = 1}), "\x0b\0\x06\0\0\0\x01"s},
    {EncodePdu(CTPPduRTT2<TP_PDU_RTT2_REQ>{.timestamp = 1, .total = 2}), "\x0c\x01\0\0\0\x02\0\0\0"s},
    {EncodePdu(CTPPduRTT2<TP_PDU_RTT2_RESP>{.timestamp = 1, .total = 2}), "\x0d\x01\0\0\0\x02\0\0\0"s},
    {EncodePdu(CTPPduRUDPChannelData{.number = 5, .channel = 1, .payload = CDataPackage("a"s)}),
     "\x0e\x05\0\0\0\x01\0\x01"
     "a"s},
    {EncodePdu(CTPPduRUDPChannelDataSplitFirst{.number = 5, .channel = 1, .total = 9, .payload = CDataPackage("a"s)}),
     "\x0f\x05\0\0\0\x01\0\x01\x09\0\0\0"
     "a"s},
};

TEST(TPPdu, TravelsAsPeersExpect)
{
    for (const auto &[unit, bytes] : units)
        EXPECT_EQ(unit.FlattenPackage(), bytes);
}

// As over TCP, where a read may end anywhere.
TEST(TPPdu, IsTakenOnlyAsAWhole)
{
    for (const auto &[unit, bytes] : units) {
        for (std::size_t present = 0; present < bytes.size(); ++present) {
            CDataPackage part(bytes.substr(0, present));
            CTPPdu pdu;
            ASSERT_EQ(DecodePdu(part, pdu), UC_ERROR_INSUFFICIENT) << int(bytes[0]) << " of " << present;
            ASSERT_EQ(part.GetPackageLength(), present);
        }
        CDataPackage whole(bytes + "next");
        CTPPdu pdu;
        ASSERT_EQ(DecodePdu(whole, pdu), UC_OK);
        EXPECT_EQ(whole.FlattenPackage(), "next");
        EXPECT_EQ(std::visit([](auto unit) { return EncodePdu(unit); }, pdu).FlattenPackage(), bytes);
    }
}

TEST(TPPdu, RefusesWhatIsNoUnit)
{
    for (const std::string &bytes : {"\x10"s, "\xff"s, "\x05\xff\xff\xff\xff"s, "\x08\0\0\0\0\xff\xff"s}) {
        CDataPackage package(bytes);
        CTPPdu pdu;
        EXPECT_EQ(DecodePdu(package, pdu), UC_ERROR_WRONG_STATE);
    }
}

TEST(TPPdu, NamesTheLast255MissingUnits)
{
    std::vector<std::uint32_t> missing(300);
    std::iota(missing.begin(), missing.end(), 0);
    EXPECT_EQ(CTPPduNACK(false, missing).missing(), std::vector(missing.begin() + 45, missing.end()));
}

} // namespace
