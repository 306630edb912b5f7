#include "tests/support/Fuzz.h"

#include "classroom/net/tp/TPPdu.h"

static void fuzzOne(std::string_view input)
{
    CDataPackage bytes = CDataPackage::Wrap(input);
    CTPPdu pdu;
    while (DecodePdu(bytes, pdu) == UC_OK)
        if (const auto *request = std::get_if<CTPPduNACK>(&pdu))
            (void)request->missing();
}

static const FuzzTarget target("tpPdu", fuzzOne,
                               {std::string("\x00\x02hi\x01\x00\x00\x00\x00", 9),
                                std::string("\x04\x02hi\x05\x02\x00\x00\x00hi", 11),
                                std::string("\x0a\x00\x01\x07\x00\x00\x00\x03", 8),
                                std::string("\x09\x01\x00\x00\x00\x02\x00\x09\x00\x00\x00hi", 13),
                                std::string("\x0f\x01\x00\x00\x00\x02\x00\x01\x09\x00\x00\x00hi", 14)});
