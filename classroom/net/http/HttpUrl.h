#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

/// An http, https or file address taken apart. Its path holds the query and the fragment too.
class CHttpUrl
{
public:
    CHttpUrl() = default;
    CHttpUrl(std::string host, std::uint16_t port) : scheme("http"), host(std::move(host)), port(port) {}

    /// False for what is no such address; the object is then to be thrown away.
    [[nodiscard]] bool Initialize(std::string_view text);
    void SetPath(std::string_view newPath);
    /// The address that a Location header names, seen from this one.
    [[nodiscard]] std::optional<CHttpUrl> Resolve(std::string_view location) const;

    const std::string &GetScheme() const { return scheme; }
    const std::string &GetHost() const { return host; }
    std::uint16_t GetPort() const { return port; }
    const std::string &GetPath() const { return path; }
    /// Without `always`, the port is left out when it is the usual one.
    [[nodiscard]] std::string GetHostPort(bool always = false) const;
    [[nodiscard]] std::string GetFullText() const;

    bool IsSecure() const { return scheme == "https"; }
    bool HasSameOrigin(const CHttpUrl &other) const;

private:
    bool SetNameAndPort(std::string_view nameAndPort);

    std::string scheme;
    std::string host;
    std::uint16_t port = 0;
    std::string path = "/";
};

/// Whether it can stand for a host in a request without ending its line or its field.
[[nodiscard]] bool IsHostName(std::string_view text);
/// Host and port of "host:port"; port 0 when there is none.
[[nodiscard]] std::pair<std::string_view, std::uint16_t> SplitHostPort(std::string_view text);
/// An address as logs may show it: a login in it and the values of its query, which can be secrets, are masked.
[[nodiscard]] std::string MaskUrl(std::string_view url);
