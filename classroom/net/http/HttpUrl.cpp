/*
 * Takes addresses apart, puts them together again and follows redirect locations. Initialize
 * splits the text behind the scheme and at the first "/", "?" or "#", then leaves the halves to
 * SetPath and SetNameAndPort. Resolve uses it for absolute locations and otherwise changes the
 * path in a copy. Characters that could break up a request are escaped in the path but refused in
 * the host name.
 */
#include "classroom/net/http/HttpUrl.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/TextUtils.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <vector>

namespace {

std::uint16_t defaultPort(std::string_view scheme) { return scheme == "http" ? 80 : scheme == "https" ? 443 : 0; }

// The cast matters where char is signed: bytes from 0x80 up would be negative there, count as less
// than a blank and be escaped as well.
bool splitsRequests(char c) { return static_cast<unsigned char>(c) <= ' ' || c == '\x7f'; }

// A blank or a line end would begin another part of the request on the wire.
std::string escapePath(std::string_view path)
{
    std::string escaped;
    for (char c : path)
        if (splitsRequests(c))
            escaped.append("%").append(HexString({&c, 1}));
        else
            escaped += c;
    return escaped;
}

std::string removeDotSegments(std::string_view path)
{
    std::vector<std::string_view> kept;
    bool endsInFolder = false;
    // Each segment keeps its leading slash: "/a/b/../c" is read as "/a", "/b", "/..", "/c" and
    // ends as "/a/c". A dot segment at the very end leaves a folder, so "/a/b/.." becomes "/a/",
    // and ".." at the top has nothing to drop.
    for (std::size_t at = 0; at < path.size();) {
        const std::size_t end = std::min(path.find('/', at + 1), path.size());
        const std::string_view segment = path.substr(at, end - at);
        endsInFolder = segment == "/." || segment == "/..";
        if (segment == "/.." && !kept.empty())
            kept.pop_back();
        if (!endsInFolder)
            kept.push_back(segment);
        at = end;
    }
    std::string clean;
    for (std::string_view segment : kept)
        clean += segment;
    return endsInFolder || clean.empty() ? clean + "/" : clean;
}

} // namespace

bool CHttpUrl::Initialize(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    scheme.clear();
    for (std::string_view known : {"http", "https", "file"})
        if (StartsWithNoCase(text, std::string(known) + "://"))
            scheme = known;
    if (scheme.empty()) {
        UC_LOG(Info, "CHttpUrl::Initialize,WRONG URL=" << MaskUrl(text));
        return false;
    }

    text.remove_prefix(scheme.size() + 3);
    if (scheme == "file") {
        // What stands before the first slash is dropped. The path is stored unescaped, and host
        // and port are not touched.
        const std::size_t slash = text.find('/');
        path = text.substr(slash == std::string_view::npos ? 0 : slash);
        return true;
    }
    const std::size_t pathStart = std::min(text.find_first_of("/?#"), text.size());
    SetPath(text.substr(pathStart));
    return SetNameAndPort(text.substr(0, pathStart));
}

bool CHttpUrl::SetNameAndPort(std::string_view nameAndPort)
{
    std::tie(host, port) = SplitHostPort(nameAndPort);
    if (port == 0)
        port = defaultPort(scheme);
    // The whole text is checked, not just host: of "me:pw@site" the split keeps "me", and only the
    // "@" further on shows that this was a login.
    return !host.empty() && IsHostName(nameAndPort);
}

void CHttpUrl::SetPath(std::string_view newPath)
{
    path = std::string(newPath.starts_with('/') ? "" : "/").append(escapePath(newPath));
}

std::optional<CHttpUrl> CHttpUrl::Resolve(std::string_view location) const
{
    CHttpUrl target;
    // A colon ends a scheme only when it comes before any "/", "?" or "#", so "a?t=1:2" is
    // relative. A scheme that Initialize does not know gives nullopt.
    if (const std::size_t colon = location.find(':');
        colon != std::string_view::npos && location.find_first_of("/?#") > colon)
        return target.Initialize(location) ? std::optional(target) : std::nullopt;
    if (location.starts_with("//"))
        return target.Initialize(scheme + ":" + std::string(location)) ? std::optional(target) : std::nullopt;

    target = *this;
    const std::string_view base = std::string_view(path).substr(0, path.find_first_of("?#"));
    const std::size_t end = std::min(location.find_first_of("?#"), location.size());
    // From "/a/b?p=1", the location "?p=2" keeps the path and gives "/a/b?p=2", "c" gives "/a/c",
    // and "/c" needs no folder at all.
    std::string_view folder;
    if (end == 0)
        folder = base;
    else if (location[0] != '/')
        folder = base.substr(0, base.rfind('/') + 1);
    target.SetPath(removeDotSegments(std::string(folder) + std::string(location.substr(0, end)))
                   + std::string(location.substr(end)));
    return target;
}

std::string CHttpUrl::GetHostPort(bool always) const
{
    return always || port != defaultPort(scheme) ? host + ":" + std::to_string(port) : host;
}

std::string CHttpUrl::GetFullText() const { return scheme + "://" + GetHostPort() + path; }

bool CHttpUrl::HasSameOrigin(const CHttpUrl &other) const
{
    // Schemes are stored in lower case, hence the plain comparison; a host keeps the case it came
    // in.
    return scheme == other.scheme && port == other.port && EqualNoCase(host, other.host);
}

bool IsHostName(std::string_view text)
{
    return !text.empty() && text.size() <= 255
        && std::ranges::none_of(text, [](char c) { return splitsRequests(c) || c == '@' || c == '/'; });
}

std::pair<std::string_view, std::uint16_t> SplitHostPort(std::string_view text)
{
    const std::size_t colon = text.find(':');
    if (colon == std::string_view::npos)
        return {text, 0};
    return {text.substr(0, colon), std::uint16_t(LeadingNumber(text.substr(colon + 1)))};
}

std::string MaskUrl(std::string_view url)
{
    std::string masked;
    if (const std::size_t slashes = url.find("//"); slashes < url.find('?')) {
        // Takes the last "@" before the path, so a password that itself holds an "@" is masked
        // whole.
        const std::size_t start = slashes + 2, at = url.substr(0, url.find_first_of("/?#", start)).rfind('@');
        if (at != std::string_view::npos && at >= start) {
            masked.append(url.substr(0, start)).append("***");
            url.remove_prefix(at);
        }
    }
    // Behind a "?", "k=v&x=1" comes out as "k=***&x=***". A further "=" inside a value is dropped
    // with it, and "&" or "#" ends the value.
    bool inQuery = false, inValue = false;
    for (char c : url) {
        inQuery = inQuery || c == '?';
        if (c == '&' || c == '#')
            inValue = false;
        if (!inValue)
            masked += c;
        if (inQuery && c == '=' && !inValue) {
            masked += "***";
            inValue = true;
        }
    }
    return masked;
}
