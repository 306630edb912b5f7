#include "classroom/net/http/HttpChunkedDataDecoder.h"

#include "classroom/base/TextUtils.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr std::size_t longestLine = 16 * 1024; // also of the whole trailer

} // namespace

bool CHttpChunkedDataDecoder::HandleChunkedContent(std::string_view &bytes, std::string &body)
{
    while (!bytes.empty() && state != State::Done) {
        if (state == State::Data) {
            const std::size_t part = std::min(bytes.size(), chunkSize - chunk.size());
            chunk += bytes.substr(0, part);
            bytes.remove_prefix(part);
            if (chunk.size() < chunkSize)
                return true;
            body += chunk;
            chunk.clear();
            state = State::DataEnd;
            continue;
        }
        const bool whole = TakeLine(bytes);
        if (line.size() > longestLine)
            return false;
        if (!whole) // behind a chunk nothing but a line end can come
            return state != State::DataEnd || line.size() <= 1;
        if (!HandleLine())
            return false;
        line.clear();
    }
    return true;
}

// True once the line has its end, which is left out of it.
bool CHttpChunkedDataDecoder::TakeLine(std::string_view &bytes)
{
    const std::size_t end = bytes.find('\n');
    line += bytes.substr(0, end);
    bytes.remove_prefix(std::min(end, bytes.size() - 1) + 1);
    if (end == std::string_view::npos)
        return false;
    if (line.ends_with('\r'))
        line.pop_back();
    return true;
}

bool CHttpChunkedDataDecoder::HandleLine()
{
    if (state == State::DataEnd) {
        state = State::Size;
        return line.empty();
    }
    if (state == State::Trailer) {
        trailerSize += line.size();
        if (line.empty())
            state = State::Done;
        return trailerSize <= longestLine;
    }

    const std::string_view size = Trim(std::string_view(line).substr(0, line.find(';')), " \t");
    const auto [end, error] = std::from_chars(size.data(), size.data() + size.size(), chunkSize, 16);
    if (error != std::errc() || end != size.data() + size.size() || chunkSize > largestGatheredBody)
        return false;
    state = chunkSize > 0 ? State::Data : State::Trailer;
    return true;
}
