#pragma once

#include "classroom/conference/units/Records.h"

// The units with which sessions share files: a file is a handle and blocks, and a block travels in chunks.

struct CUcSvrSessSendCacheData {
    static constexpr std::uint16_t type = 1022;
    std::uint32_t source{}, fileHandle{}, blockId{}, position{}, blockLength{};
    CDataPackage data{};
    void fields(Wire &wire) { wire(source, fileHandle, blockId, position, blockLength, data); }
};

struct CUcSvrSessSendCacheDataRspn {
    static constexpr std::uint16_t type = 1027;
    std::uint32_t source{}, channelId{}, fileHandle{}, blockId{}, result{};
    void fields(Wire &wire) { wire(source, channelId, fileHandle, blockId, result); }
};

/// Asks whether a block that was sent has arrived.
struct CUcSvrCacheDataQueryRqst {
    static constexpr std::uint16_t type = 1032;
    std::uint32_t source{}, channelId{}, fileHandle{}, blockId{};
    void fields(Wire &wire) { wire(source, channelId, fileHandle, blockId); }
};

struct CUcSvrCancelCacheDataRqst {
    static constexpr std::uint16_t type = 1023;
    std::uint32_t source{}, fileHandle{};
    void fields(Wire &wire) { wire(source, fileHandle); }
};

struct CUcSvrRequestCacheDataRqst {
    static constexpr std::uint16_t type = 1024;
    std::uint32_t source{}, fileHandle{}, blockId{}, position{}, blockLength{};
    std::uint8_t priority{};
    void fields(Wire &wire) { wire(source, fileHandle, blockId, position, blockLength, priority); }
};

/// The same request from a client that takes an address for an answer too.
struct CUcSvrRequestCacheDataRqstEx {
    static constexpr std::uint16_t type = 1035;
    std::uint32_t source{}, fileHandle{}, blockId{}, position{}, blockLength{};
    std::uint8_t priority{}, extension{1};
    void fields(Wire &wire) { wire(source, fileHandle, blockId, position, blockLength, priority, extension); }
};

struct CUcSvrCancelRequestCacheDataRqst {
    static constexpr std::uint16_t type = 1025;
    std::uint32_t source{}, fileHandle{};
    std::uint32_t blockId{noId}; // every block
    void fields(Wire &wire) { wire(source, fileHandle, blockId); }
};

struct CUcSvrRequestCacheDataRspn {
    static constexpr std::uint16_t type = 1028;
    std::uint32_t source{}, channelId{}, fileHandle{}, blockId{}, position{}, blockLength{}, result{};
    std::uint8_t kind{2};
    CDataPackage data{};

    void fields(Wire &wire)
    {
        wire(source, channelId, fileHandle, blockId, position, blockLength, result, kind);
        if (result == UC_OK)
            wire(data);
    }
};

struct CUcSvrRequestCacheDataRspnEx {
    static constexpr std::uint16_t type = 1036;
    static constexpr bool lenient = true;
    std::uint32_t source{}, channelId{}, fileHandle{}, blockId{};
    std::string url{};
    void fields(Wire &wire) { wire(source, channelId, fileHandle, blockId, url); }
};
