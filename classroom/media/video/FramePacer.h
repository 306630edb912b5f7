#pragma once

#include <cstdint>

/// Spreads frames that came in a bunch by their time stamps, a little faster than they were taken, so that a delay does
/// not last. All times are milliseconds that wrap.
class CFramePacer
{
public:
    enum class Verdict { Show, DecodeOnly, Hold };

    void OnSequenceHeader() { keyFrames = 0; }
    void OnReceived(std::uint32_t timestamp) { newest = timestamp; }

    /// `waiting` is the number of packets behind this frame.
    Verdict Judge(bool key, std::uint32_t timestamp, std::uint32_t now, std::size_t waiting)
    {
        keyFrames += key;
        const std::uint32_t gap = timestamp - lastTimestamp;
        const std::uint64_t passed = now - lastTick;
        const bool atOnce = key || lastTimestamp == 0 || lastTick == 0;
        const bool steady = keyFrames > 1;
        if (!atOnce && steady && newest - timestamp <= 500 && gap <= 300 && gap * (waiting >= 4 ? 7 : 8) > passed * 10)
            return Verdict::Hold;
        lastTimestamp = timestamp;
        lastTick = now;
        // A newcomer gets everything since the last key frame at once, and runs through it unseen.
        return !atOnce && !steady && (passed < 10 || gap > 5 * passed) ? Verdict::DecodeOnly : Verdict::Show;
    }

private:
    std::uint32_t keyFrames = 0;
    std::uint32_t newest = 0;
    std::uint32_t lastTimestamp = 0;
    std::uint32_t lastTick = 0;
};
