/*
 * Reads 16-bit PCM sound from the bytes of a RIFF file by walking its chunks. The format must come
 * before the data, and the first data chunk after it ends the search.
 */
#include "classroom/media/voice/waveFile.h"

#include <algorithm>
#include <cstring>

namespace {

template <class Number>
Number field(std::string_view bytes, std::size_t offset)
{
    // Copied because a number may lie at an unaligned address.
    Number number = 0;
    std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

} // namespace

std::optional<WaveSound> ReadWave(std::string_view file)
{
    if (file.size() < 12 || !file.starts_with("RIFF") || file.substr(8, 4) != "WAVE")
        return std::nullopt;
    std::optional<WaveSound> sound;
    for (file.remove_prefix(12); file.size() >= 8;) {
        // A size beyond the end is cut to what is there, so a truncated file gives the sound it
        // has.
        const std::string_view chunk = file.substr(8, field<std::uint32_t>(file, 4));
        if (file.starts_with("fmt ") && chunk.size() >= 16 && field<std::uint16_t>(chunk, 0) == 1
            && field<std::uint16_t>(chunk, 14) == 16)
            sound = WaveSound{{field<std::int32_t>(chunk, 4), field<std::uint16_t>(chunk, 2)}, {}};
        if (file.starts_with("data") && sound) {
            for (std::size_t at = 0; at + 2 <= chunk.size(); at += 2)
                sound->samples.push_back(field<std::int16_t>(chunk, at));
            return sound;
        }
        // Chunks are padded to even sizes: one of 5 bytes takes 8 + 5 + 1 = 14.
        file.remove_prefix(std::min(file.size(), 8 + chunk.size() + chunk.size() % 2));
    }
    return std::nullopt;
}
