#pragma once

#include "classroom/room/base/UserInfo.h"

#include <variant>
#include <vector>

// What is drawn on a page, in the page's own units.

struct tagPOINT {
    std::int32_t x = 0, y = 0;
    bool operator==(const tagPOINT &) const = default;
};

struct tagRECT {
    std::int32_t left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const tagRECT &) const = default;
};

/// Filled in by the module when it is sent.
struct RtAnnoBase {
    std::int64_t annoID = 0;
    std::uint32_t docID = 0, pageID = 0;
    UserId ownerID = 0; // only its low 32 bits travel
};

struct RtAnnoPointer : RtAnnoBase {
    static constexpr std::int32_t type = 1;
    tagPOINT point{};
};

/// A page has one at most.
struct RtAnnoPointerEx : RtAnnoPointer {
    static constexpr std::int32_t type = 9;
    std::uint8_t pointType = 0;
};

struct RtAnnoFreepen : RtAnnoBase {
    static constexpr std::int32_t type = 2;
    std::vector<tagPOINT> points{};
    std::uint32_t color = 0; // in its low 24 bits
    std::uint8_t lineSize = 0;
    bool isHighlight = false;
};

/// A stroke that travels in pieces while it is drawn.
struct RtAnnoFreepenEx : RtAnnoFreepen {
    static constexpr std::int32_t type = 16;
    enum Step : std::uint8_t { Finished, Begins, Continues, Ends };
    std::uint8_t stepType = Finished;
};

struct RtAnnoCleaner : RtAnnoBase {
    static constexpr std::int32_t type = 3;
    std::int64_t removedAnnoID = 0; // 0 is all of the page
};

struct RtAnnoText : RtAnnoBase {
    static constexpr std::int32_t type = 4;
    std::uint32_t textColor = 0;
    std::uint8_t fontSize = 0;
    tagRECT rect{};
    std::string text{};
};

struct RtAnnoShape : RtAnnoBase {
    tagRECT rect{}; // of a line: its start and its end
    std::uint32_t color = 0;
    std::uint8_t lineSize = 0;
};

struct RtAnnoCircle : RtAnnoShape {
    static constexpr std::int32_t type = 5;
};

struct RtAnnoRect : RtAnnoShape {
    static constexpr std::int32_t type = 6;
};

struct RtAnnoLine : RtAnnoShape {
    static constexpr std::int32_t type = 7;
};

struct RtAnnoLineEx : RtAnnoLine {
    static constexpr std::int32_t type = 8;
    std::uint8_t lineType = 0;
};

using RtAnno = std::variant<RtAnnoPointer, RtAnnoFreepen, RtAnnoCleaner, RtAnnoText, RtAnnoCircle, RtAnnoRect,
                            RtAnnoLine, RtAnnoLineEx, RtAnnoPointerEx, RtAnnoFreepenEx>;

inline RtAnnoBase &HeadOf(RtAnno &anno)
{
    return std::visit([](RtAnnoBase &head) -> RtAnnoBase & { return head; }, anno);
}

inline const RtAnnoBase &HeadOf(const RtAnno &anno)
{
    return std::visit([](const RtAnnoBase &head) -> const RtAnnoBase & { return head; }, anno);
}

inline std::int32_t TypeOf(const RtAnno &anno)
{
    return std::visit([](const auto &record) { return record.type; }, anno);
}
