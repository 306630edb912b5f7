#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// The headers of a request or an answer, in the order in which each was first set.
class CHttpHeaderMgr
{
public:
    /// A header set again is joined to its first value, unless it can have only one. An empty value removes it.
    /// False for a name or value that would break out of its line.
    bool SetHeader(std::string_view name, std::string_view value);
    [[nodiscard]] const std::string *GetHeader(std::string_view name) const;
    void AppendHeaders(std::string &head) const;

private:
    std::vector<std::pair<std::string, std::string>> headers;
};

class CHttpRequestHeaderMgr : public CHttpHeaderMgr
{
public:
    std::string method = "GET";
    std::string uri;

    [[nodiscard]] std::string BuildHead() const;
};

class CHttpResponseHeaderMgr : public CHttpHeaderMgr
{
public:
    int status = -1; // none yet
    std::string reason;

    /// Whether another request can follow on the same connection.
    [[nodiscard]] bool KeepsConnection() const;

    /// A line of the head without its end. False for a first line that is none of HTTP/1.
    [[nodiscard]] bool ParseLine(std::string_view line);

    enum class Length { Known, Chunked, UntilClose, Invalid };
    struct Body {
        Length kind = Length::Known;
        std::uint64_t length = 0;
    };
    [[nodiscard]] Body GetBody() const;

private:
    bool ParseFirstLine(std::string_view line);
    void ParseHeaderLine(std::string_view line);

    bool isOld = false; // HTTP/1.0
};

/// One of the ten methods that a request can have, as it is written on the wire.
[[nodiscard]] std::optional<std::string_view> FindHttpMethod(std::string_view name);

/// Where a part lies in its file.
struct ContentRange {
    std::uint64_t first = 0;
    std::uint64_t fileSize = 0; // where the server does not know it, the file ends with the part
};
/// Of "bytes 1000-1999/2000".
[[nodiscard]] std::optional<ContentRange> ParseContentRange(std::string_view text);
