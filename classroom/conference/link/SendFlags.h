#pragma once

#include <cstdint>

/// The word that tells how a package is to travel: a kind in its low byte, and these bits.
enum SendFlag : std::uint32_t {
    KIND_COMMAND = 1,
    KIND_VOICE = 2,
    KIND_VOICE_OTHER = 3,
    KIND_FILE_BLOCK = 6,
    KIND_BIND = 11,

    FLAG_RELIABLE = 0x100,     // forced, and beyond every pacing
    FLAG_FORCED = 0x4000,      // kept while the link is blocked
    FLAG_TO_SELF_TOO = 0x8000, // the sender gets it back as well
};

constexpr std::uint32_t KindOf(std::uint32_t flags) { return flags & 0xff; }
constexpr bool IsCommand(std::uint32_t flags) { return KindOf(flags) == KIND_COMMAND; }
constexpr bool IsVoice(std::uint32_t flags) { return KindOf(flags) == KIND_VOICE || KindOf(flags) == KIND_VOICE_OTHER; }
constexpr bool IsForced(std::uint32_t flags) { return flags & (FLAG_RELIABLE | FLAG_FORCED); }

/// Pictures and the like, which the modules send.
constexpr bool IsOtherMedia(std::uint32_t flags)
{
    const std::uint32_t kind = KindOf(flags);
    return kind == 4 || kind == 5 || (kind >= 8 && kind <= 10);
}
