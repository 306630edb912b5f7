#pragma once

#include "classroom/room/base/ModulePdu.h"
#include "classroom/room/base/UserInfo.h"

struct FtFilePdu {
    static constexpr std::uint16_t type = 3073;
    std::uint32_t handle{};
    std::string name{}, extension{};
    UserId sender{};
    std::uint32_t size{};
    void fields(Wire &wire) { wire(handle, name, extension, sender, size); }

    /// One path component, on any system.
    [[nodiscard]] bool HasPlainName() const
    {
        const auto isBad = [](unsigned char letter) { return letter < ' ' || letter == '/' || letter == '\\'; };
        return !name.empty() && name != "." && name != ".." && std::ranges::none_of(name, isBad);
    }
};

struct FtCommandPdu {
    static constexpr std::uint16_t type = 3074;
    static constexpr std::uint8_t ends = 1; // finished or withdrawn
    std::uint32_t handle{};
    std::uint8_t command = ends;
    std::string text{};
    void fields(Wire &wire) { wire(handle, command, text); }
};
