#include "classroom/net/http/HttpHeaderMgr.h"

#include "classroom/base/TextUtils.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <span>

namespace {

using Names = std::span<const std::string_view>;

constexpr std::array<std::string_view, 10> methods = {"OPTIONS", "HEAD",   "POST",  "PUT",     "GET",
                                                      "INDEX",   "DELETE", "TRACE", "CONNECT", "M-POST"};

// The known headers, by what happens when one is set again.
constexpr std::array<std::string_view, 16> replaced = {
    "Accept-Charset", "Authorization", "Content-Length", "Content-Type",        "Etag",
    "Expires",        "From",          "Host",           "If-Modified-Since",   "If-Unmodified-Since",
    "Last-Modified",  "Location",      "Max-Forwards",   "Proxy-Authorization", "Referer",
    "User-Agent"};
constexpr std::array<std::string_view, 3> joinedByLines = {"Set-Cookie", "WWW-Authenticate", "Proxy-Authenticate"};
// clang-format off
constexpr std::array<std::string_view, 53> joinedByCommas = {
    "Accept",           "Accept-Encoding",     "Accept-Language",   "Accept-Ranges",
    "Age",              "Allow",               "Authentication",    "Cache-Control",
    "Connection",       "Content-Base",        "Content-Encoding",  "Content-Language",
    "Content-Location", "Content-MD5",         "Content-Range",     "Content-Transfer-Encoding",
    "Date",             "Derived-From",        "Expect",            "Forwarded",
    "If-Match",         "If-Match-Any",        "If-None-Match",     "If-None-Match-Any",
    "If-Range",         "Keep-Alive",          "Link",              "Message-Id",
    "Mime",             "Pragma",              "Vary",              "Proxy-Connection",
    "Range",            "Retry-After",         "Server",            "TE",
    "Title",            "Trailer",             "Transfer-Encoding", "Upgrade",
    "URI",              "Version",             "Warning",           "Cookie",
    "Content-Disposition", "x-forwarded-for",  "X-Real-IP",         "sec-websocket-key",
    "websocketVersion", "origin",              "sec-websocket-origin", "sec-websocket-protocol",
    "sec-websocket-extensions"};
// clang-format on

std::optional<std::string_view> find(Names names, std::string_view name)
{
    const auto found = std::ranges::find_if(names, [&](std::string_view known) { return EqualNoCase(known, name); });
    return found == names.end() ? std::nullopt : std::optional(*found);
}

std::string_view usualSpelling(std::string_view name)
{
    for (Names names : {Names(replaced), Names(joinedByLines), Names(joinedByCommas)})
        if (const auto known = find(names, name))
            return *known;
    return name;
}

auto findHeader(auto &headers, std::string_view name)
{
    return std::ranges::find_if(headers, [&](const auto &header) { return EqualNoCase(header.first, name); });
}

bool isName(std::string_view name)
{
    return !name.empty() && std::ranges::all_of(name, [](char c) { return c > ' ' && c != ':' && c != '\x7f'; });
}

bool staysOnItsLine(std::string_view value)
{
    return value.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

} // namespace

bool CHttpHeaderMgr::SetHeader(std::string_view name, std::string_view value)
{
    name = usualSpelling(Trim(name));
    value = Trim(value);
    if (!isName(name) || !staysOnItsLine(value))
        return false;
    const auto header = findHeader(headers, name);
    if (value.empty()) {
        if (header != headers.end())
            headers.erase(header);
    } else if (header == headers.end()) {
        headers.emplace_back(name, value);
    } else if (find(replaced, name)) {
        header->second = value;
    } else {
        header->second += find(joinedByLines, name) ? "\n" : ", ";
        header->second += value;
    }
    return true;
}

const std::string *CHttpHeaderMgr::GetHeader(std::string_view name) const
{
    const auto header = findHeader(headers, name);
    return header == headers.end() ? nullptr : &header->second;
}

void CHttpHeaderMgr::AppendHeaders(std::string &head) const
{
    for (const auto &[name, value] : headers)
        head.append(name).append(": ").append(value).append("\r\n");
}

std::string CHttpRequestHeaderMgr::BuildHead() const
{
    std::string head = method + " " + uri + " HTTP/1.1\r\n";
    AppendHeaders(head);
    return head + "\r\n";
}

bool CHttpResponseHeaderMgr::ParseLine(std::string_view line)
{
    if (status < 0)
        return ParseFirstLine(line);
    ParseHeaderLine(line);
    return true;
}

// "HTTP/1.1 200 OK"; very old servers write "HTTP 200 OK".
bool CHttpResponseHeaderMgr::ParseFirstLine(std::string_view line)
{
    if (!StartsWithNoCase(line, "HTTP"))
        return false;
    line.remove_prefix(4);
    if (line.starts_with('/')) {
        if (!line.starts_with("/1.0") && !line.starts_with("/1.1"))
            return false;
        isOld = line[3] == '0';
        line.remove_prefix(4);
    }
    line = line.substr(std::min<std::size_t>(1, line.size()));
    status = int(LeadingNumber(line));
    const std::size_t space = line.find(' ');
    reason = space == std::string_view::npos ? "OK" : line.substr(space + 1);
    return status >= 100;
}

void CHttpResponseHeaderMgr::ParseHeaderLine(std::string_view line)
{
    for (char separator : {':', ' ', '\t', '='}) {
        const std::size_t end = line.find(separator);
        if (end == std::string_view::npos)
            continue;
        SetHeader(line.substr(0, end), Trim(line.substr(end + 1), " \t"));
        return;
    }
}

CHttpResponseHeaderMgr::Body CHttpResponseHeaderMgr::GetBody() const
{
    if (status < 200 || status == 204 || status == 205 || status == 304)
        return {};
    if (const std::string *coding = GetHeader("Transfer-Encoding"); coding && EqualNoCase(*coding, "chunked"))
        return {Length::Chunked};
    const std::string *text = GetHeader("Content-Length");
    if (!text)
        return {Length::UntilClose};
    Body body;
    const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), body.length);
    if (error != std::errc() || end != text->data() + text->size())
        body.kind = Length::Invalid;
    return body;
}

bool CHttpResponseHeaderMgr::KeepsConnection() const
{
    const std::string *connection = GetHeader("Connection");
    if (!connection)
        connection = GetHeader("Proxy-Connection");
    return connection ? !EqualNoCase(*connection, "close") : !isOld;
}

std::optional<std::string_view> FindHttpMethod(std::string_view name) { return find(methods, Trim(name)); }

std::optional<ContentRange> ParseContentRange(std::string_view text)
{
    const auto take = [&text](std::string_view before, std::uint64_t &value) {
        if (!StartsWithNoCase(text, before))
            return false;
        const auto [end, error] = std::from_chars(text.data() + before.size(), text.data() + text.size(), value);
        text.remove_prefix(std::size_t(end - text.data()));
        return error == std::errc();
    };
    ContentRange range;
    std::uint64_t last = 0;
    if (!take("bytes ", range.first) || !take("-", last))
        return std::nullopt;
    range.fileSize = last + 1;
    const bool hasSize = text == "/*" || take("/", range.fileSize);
    return hasSize && range.first <= last && last < range.fileSize ? std::optional(range) : std::nullopt;
}
