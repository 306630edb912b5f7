#pragma once

#include "classroom/base/EngineClock.h"
#include "classroom/room/documents/DocumentList.h"

#include <functional>
#include <optional>

/// What the own user draws, on its way to the page and to the others: it gets its id, strokes go in batches, and points
/// and pointers that follow too closely are dropped.
class AnnoSender
{
public:
    using Sender = std::function<bool(const RtAnno &)>;
    AnnoSender(DocumentList &documents, Sender send) : documents(documents), send(std::move(send)) {}

    /// The record names its page and its owner. False when it is dropped.
    bool Draw(RtAnno &anno);

private:
    bool DrawWhole(RtAnno &anno);
    bool Continue(const RtAnnoFreepenEx &piece);
    bool End(const RtAnnoFreepenEx &piece);
    bool SendBatch();
    std::int64_t NewId(UserId owner);

    DocumentList &documents;
    const Sender send;
    std::optional<RtAnnoFreepenEx> batch; // while a stroke is being drawn
    std::optional<EngineClock::time_point> lastPointer;
    std::optional<std::uint32_t> lastTick;
};
