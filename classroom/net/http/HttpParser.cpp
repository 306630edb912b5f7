/*
 * Consumes an HTTP response in pieces of any size: the head line by line, then a body that is
 * chunked, of known length or open until the connection closes. Parse moves through the states and
 * takes only what belongs to this response, while ParseEnd settles the open kind. Body bytes
 * gather until TakeContent fetches them.
 */
#include "classroom/net/http/HttpParser.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t largestHead = 64 * 1024;

} // namespace

using Length = CHttpResponseHeaderMgr::Length;

bool CHttpParser::Parse(std::string_view &bytes)
{
    while (state == State::Head && !bytes.empty())
        if (!ParseHead(bytes))
            return false;
    // The limit is on what has not been taken yet, so a longer body can pass when TakeContent is
    // called between the pieces.
    return state != State::Body || (ParseBody(bytes) && content.size() <= largestGatheredBody);
}

bool CHttpParser::ParseEnd()
{
    if (RunsUntilClose())
        state = State::Finished;
    return IsFinished();
}

bool CHttpParser::RunsUntilClose() const { return state == State::Body && body.kind == Length::UntilClose; }

std::string CHttpParser::TakeContent() { return std::exchange(content, {}); }

bool CHttpParser::ParseHead(std::string_view &bytes)
{
    // Without a line end, find gives npos and the whole input joins the line. Needs at least one
    // byte, or size() - 1 would wrap around.
    const std::size_t length = std::min(bytes.find('\n'), bytes.size() - 1) + 1;
    line += bytes.substr(0, length);
    bytes.remove_prefix(length);
    headSize += length;
    if (headSize > largestHead)
        return false;
    if (!line.ends_with('\n'))
        return true;
    if (!line.ends_with("\r\n"))
        return false;
    line.resize(line.size() - 2);
    const bool ended = line.empty();
    const bool good = ended ? EndHead() : head.ParseLine(line);
    line.clear();
    return good;
}

bool CHttpParser::EndHead()
{
    if (head.status < 0)
        return false;
    if (head.status < 200 && head.status != 101) { // "go on": the answer proper is still to come
        // headSize goes on counting, so interim answers share the 64 KiB with the final one.
        head = {};
        return true;
    }
    if (bodies == Bodies::Usual || (bodies == Bodies::OfRefusals && head.status >= 300))
        body = head.GetBody();
    state = body.kind == Length::Known && body.length == 0 ? State::Finished : State::Body;
    return body.kind != Length::Invalid;
}

bool CHttpParser::ParseBody(std::string_view &bytes)
{
    if (body.kind == Length::Chunked) {
        if (!decoder.HandleChunkedContent(bytes, content))
            return false;
        if (decoder.IsDone())
            state = State::Finished;
        return true;
    }
    std::uint64_t part = bytes.size();
    // With a length of 10 and 8 read, 5 new bytes give 2 here; the other 3 stay in bytes for the
    // caller.
    if (body.kind == Length::Known)
        part = std::min(part, body.length - contentRead);
    content += bytes.substr(0, part);
    bytes.remove_prefix(part);
    contentRead += part;
    if (body.kind == Length::Known && contentRead == body.length)
        state = State::Finished;
    return true;
}
