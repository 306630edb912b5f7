#pragma once

#include <cstddef>
#include <string>
#include <string_view>

/// The most of one body that is gathered in memory.
constexpr std::size_t largestGatheredBody = 16 << 20;

/// Takes a body out of its chunks. A chunk is handed over once it is whole, since some servers put one message in each.
class CHttpChunkedDataDecoder
{
public:
    /// Takes bytes up to the end of the last chunk off `bytes`. False for what is no chunked coding.
    [[nodiscard]] bool HandleChunkedContent(std::string_view &bytes, std::string &body);
    bool IsDone() const { return state == State::Done; }

private:
    enum class State { Size, Data, DataEnd, Trailer, Done };

    bool TakeLine(std::string_view &bytes);
    bool HandleLine();

    State state = State::Size;
    std::string line;
    std::string chunk;
    std::size_t chunkSize = 0;
    std::size_t trailerSize = 0;
};
