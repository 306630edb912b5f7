/*
 * Lists the units of the upload exchange, each led on the wire by one type byte from 0x21 to 0x29.
 * CUpLoadPduBase::Decode picks the struct by that byte, so the values have to stay distinct. The
 * rest follows in the order given in `fields`, not that of the declarations, and reading and
 * writing share it. No unit here sets `failure` or `lenient`, so a body that ends early fails with
 * UC_ERROR_FAILURE.
 */
#pragma once

#include "classroom/conference/units/AnyPdu.h"

/// A unit between the client and an upload node: a file is announced, streamed and closed.
class CUpLoadPduBase : public AnyPdu
{
public:
    using AnyPdu::AnyPdu;

    /// No unit for an unknown type or a short body.
    [[nodiscard]] static CUpLoadPduBase Decode(CDataPackage &package);
};

// With an empty text it measures 24 bytes: 1 for the type, 16 for the two numbers, 2 for the
// text's length, 4 for value and 1 for flag.
struct CUpLoadRequestPdu {
    static constexpr std::uint8_t type = 0x21;
    std::uint64_t first{}, second{};
    std::string text{};
    std::uint32_t value{};
    bool flag{};
    void fields(Wire &wire) { wire(first, second, text, value, flag); }
};

struct CUpLoadResponsePdu {
    static constexpr std::uint8_t type = 0x22;
    std::uint32_t result{};
    std::string saveName{};
    void fields(Wire &wire) { wire(result, saveName); }
};

struct CUploadSendData {
    static constexpr std::uint8_t type = 0x23;
    // Takes all that is left of the package, so nothing may follow it; GetLength counts only the
    // type byte.
    CDataPackage data{};
    void fields(Wire &wire) { wire(data); }
};

struct CUploadReloadRequest {
    static constexpr std::uint8_t type = 0x24;
    std::string firstText{};
    std::uint64_t first{}, second{};
    std::string secondText{};
    std::uint8_t byte{};
    std::uint32_t value{};
    void fields(Wire &wire) { wire(firstText, first, second, secondText, byte, value); }
};

struct CUploadReloadResponse {
    static constexpr std::uint8_t type = 0x25;
    std::uint32_t result{};
    std::uint32_t size{}; // the bytes that the node holds already
    void fields(Wire &wire) { wire(result, size); }
};

struct CUploadEndRequest {
    static constexpr std::uint8_t type = 0x26;
    std::string saveName{};
    std::uint32_t fileSize{};
    bool flag{};
    void fields(Wire &wire) { wire(saveName, fileSize, flag); }
};

struct CUploadEndResponse {
    static constexpr std::uint8_t type = 0x27;
    std::uint32_t result{};
    std::string playFile{};
    void fields(Wire &wire) { wire(result, playFile); }
};

struct CUpLoadRequestExPdu {
    static constexpr std::uint8_t type = 0x28;
    std::uint64_t siteId{}, userId{};
    std::string fileName{};
    std::uint32_t fileSize{};
    // `unused` still travels, at least as its 2-byte length; without it albAddress would be read
    // from the wrong place.
    std::string confId{}, unused{}, albAddress{};
    bool typed{};
    std::uint32_t uploadType{}; // with 0x8000 when it is urgent
    std::string description{};
    void fields(Wire &wire)
    {
        wire(siteId, userId, fileName, fileSize, confId, unused, albAddress, typed, uploadType, description);
    }
};

struct CUploadReloadRequestEx {
    static constexpr std::uint8_t type = 0x29;
    std::string saveName{};
    std::uint64_t siteId{}, userId{};
    std::uint32_t fileSize{};
    std::string confId{}, albAddress{};
    bool typed{};
    std::uint32_t uploadType{};
    std::string fileName{}, description{};
    void fields(Wire &wire)
    {
        wire(saveName, siteId, userId, fileSize, confId, albAddress, typed, uploadType, fileName, description);
    }
};
