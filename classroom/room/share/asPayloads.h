#pragma once

#include "classroom/room/base/ModulePdu.h"

/// What a sharer sends on the channel of the screen: a description, then frames.
struct pdu_as_info {
    static constexpr std::uint16_t type = 2305;
    static constexpr std::uint32_t flags = 0x108;
    std::string record{}; // the parameter sets
    std::uint32_t width{}, height{};
    std::uint8_t frameRate{}, bitCount{24};
    void fields(Wire &wire) { wire(record, width, height, frameRate, bitCount); }
};

struct pdu_as_data {
    static constexpr std::uint16_t type = 2306;
    std::uint8_t key{};
    std::uint32_t timestamp{};
    CDataPackage frame{}; // units behind their lengths
    void fields(Wire &wire) { wire(key, timestamp, frame); }
    [[nodiscard]] std::uint32_t flags() const { return key ? 4 : 5; }
};

enum AsCommand : std::uint8_t { AS_CMD_BEGIN = 1, AS_CMD_END, AS_CMD_NOTIFY_END, AS_CMD_BEGIN_2 };

/// To everybody.
struct pdu_as_cmd {
    static constexpr std::uint16_t type = 2307;
    static constexpr std::uint32_t flags = 0x106;
    std::uint8_t command{};
    std::string text{};
    void fields(Wire &wire) { wire(command, text); }
    [[nodiscard]] bool isBegin() const { return command == AS_CMD_BEGIN || command == AS_CMD_BEGIN_2; }
};
