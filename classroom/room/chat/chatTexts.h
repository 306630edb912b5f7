#pragma once

#include "classroom/room/base/ModulePdu.h"

constexpr std::string_view panelistChannelName = "PANELIST";

struct CHAT_CACHE_INFO {
    std::uint32_t value{};
    std::string xml{};
    void fields(Wire &wire) { wire(value, xml); }
};

/// Earlier messages, from the server.
struct ChatCachePdu {
    static constexpr std::uint16_t type = 259;
    std::vector<CHAT_CACHE_INFO> entries{};
    void fields(Wire &wire) { wire.list(entries); }
};

/// Both answer one span of HTML, whatever form the sender has chosen.
[[nodiscard]] std::string FormatPlainText(std::string_view text);
[[nodiscard]] std::string FormatRichText(std::string_view text);
