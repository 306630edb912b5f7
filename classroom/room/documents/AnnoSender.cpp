#include "classroom/room/documents/AnnoSender.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t pointsInBatch = 16;
constexpr auto betweenPointers = 51ms;

bool isFarEnough(tagPOINT from, tagPOINT to, double lineSize)
{
    const double across = double(to.x) - from.x, down = double(to.y) - from.y;
    return across * across + down * down > lineSize * lineSize + 3;
}

} // namespace

bool AnnoSender::Draw(RtAnno &anno)
{
    auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno);
    if (!stroke || stroke->stepType == stroke->Finished)
        return DrawWhole(anno);
    if (stroke->stepType == stroke->Begins) {
        if (stroke->points.empty() || !DrawWhole(anno))
            return false;
        batch = *stroke;
        batch->points.clear();
        batch->stepType = stroke->Continues;
        return true;
    }
    if (!batch)
        return false;
    stroke->annoID = batch->annoID;
    if (!documents.FindStroke(*stroke))
        return false;
    return stroke->stepType == stroke->Ends ? End(*stroke) : Continue(*stroke);
}

bool AnnoSender::DrawWhole(RtAnno &anno)
{
    if (std::holds_alternative<RtAnnoPointerEx>(anno)) {
        if (lastPointer && EngineClock::now() - *lastPointer < betweenPointers)
            return false;
        lastPointer = EngineClock::now();
    }
    if (auto *const pen = std::get_if<RtAnnoFreepen>(&anno))
        pen->color &= 0xFFFFFF;
    HeadOf(anno).annoID = NewId(HeadOf(anno).ownerID);
    // An eraser does its work when it comes back.
    return send(anno) && (std::holds_alternative<RtAnnoCleaner>(anno) || documents.Apply(anno));
}

bool AnnoSender::Continue(const RtAnnoFreepenEx &piece)
{
    RtAnnoFreepenEx &stroke = *documents.FindStroke(piece);
    bool isTaken = piece.points.empty();
    for (const tagPOINT point : piece.points) {
        if (!stroke.points.empty() && !isFarEnough(stroke.points.back(), point, stroke.lineSize))
            continue;
        stroke.points.push_back(point);
        batch->points.push_back(point);
        isTaken = true;
    }
    return isTaken && (batch->points.size() < pointsInBatch || SendBatch());
}

bool AnnoSender::End(const RtAnnoFreepenEx &piece)
{
    const bool isSent = (batch->points.empty() || SendBatch()) && send(piece);
    batch.reset();
    return documents.Apply(piece) && isSent;
}

bool AnnoSender::SendBatch()
{
    if (!send(*batch))
        return false;
    batch->points.clear();
    return true;
}

// The tick, or the next one that is free: two of one millisecond would replace each other.
std::int64_t AnnoSender::NewId(UserId owner)
{
    const std::uint32_t now = GetTickCount();
    lastTick = lastTick && std::int32_t(now - *lastTick) <= 0 ? *lastTick + 1 : now;
    return std::int64_t(std::uint64_t(owner) << 32 | *lastTick);
}
