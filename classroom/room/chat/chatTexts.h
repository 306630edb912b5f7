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

/// Who reads a text looks for it between the tags of a span, and finds nothing if a line ends in another way than with
/// a line feed. He makes a slash of its entity.
[[nodiscard]] std::string WithPlainEnds(std::string_view text);

/// Both answer one span of HTML, whatever form the sender has chosen.
[[nodiscard]] std::string FormatPlainText(std::string_view text);
[[nodiscard]] std::string FormatRichText(std::string_view text);
