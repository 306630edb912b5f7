#include "tests/support/Fuzz.h"

#include "classroom/net/http/Authenticator.h"
#include "classroom/net/http/HttpParser.h"
#include "classroom/net/http/HttpUrl.h"

#include <cstdlib>

// The body as far as it is there; nothing for what is no HTTP.
static std::optional<std::string> parse(std::initializer_list<std::string_view> parts)
{
    CHttpParser parser;
    for (std::string_view part : parts)
        if (!parser.Parse(part))
            return std::nullopt;
    return parser.TakeContent();
}

// The first byte says where the answer is cut in two, which must make no difference.
static void parseAnswer(std::string_view input)
{
    if (input.empty())
        return;
    const std::string_view answer = input.substr(1);
    const std::size_t cut = std::min<std::size_t>(std::uint8_t(input[0]), answer.size());
    const std::optional<std::string> body = parse({answer});
    if (body != parse({answer.substr(0, cut), answer.substr(cut)}) || (body && body->size() > answer.size()))
        std::abort();
}

static void parseRange(std::string_view input)
{
    if (const auto range = ParseContentRange(input); range && range->first >= range->fileSize)
        std::abort();
}

// Wherever a server sends us, the address stays one word of the request.
static void parseUrl(std::string_view input)
{
    (void)MaskUrl(input);
    CHttpUrl url, again;
    if (url.Initialize(input) && !url.GetHost().empty() && !again.Initialize(url.GetFullText()))
        std::abort();
    if (!url.Initialize("http://host/a/b?c"))
        std::abort();
    const std::optional<CHttpUrl> target = url.Resolve(input);
    if (target && target->GetScheme() != "file" && target->GetFullText().find_first_of(" \r\n") != std::string::npos)
        std::abort();
}

static void answerChallenge(std::string_view input)
{
    const std::string_view challenge = ChooseChallenge(input);
    (void)GetRealm(challenge);
    (void)GenerateCredentials(challenge, {"GET", "/"}, {"user", "password"});
}

static const FuzzTarget targets[] = {
    {"httpAnswer",
     parseAnswer,
     {"\x1eHTTP/1.1 200 OK\r\nContent-Length: 5\r\nServer: x\r\n\r\nhello",
      "\x10HTTP/1.1 100 Continue\r\n\r\nHTTP/1.0 200 OK\r\n\r\nhello",
      "\x37HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5;a=b\r\nhello\r\n0\r\nTrailer: 1\r\n\r\n"}},
    {"httpRange", parseRange, {"bytes 1000-1999/2000", "bytes 0-18446744073709551615/*"}},
    {"httpUrl", parseUrl, {"https://host:8443/a/../b?c=d#e", "//host/./x", "?q", "http://name:word@host", "file:///a"}},
    {"httpChallenge",
     answerChallenge,
     {"NTLM\nDigest realm=\"a b\", nonce=\"n\", qop=\"auth,auth-int\", algorithm=MD5-sess, opaque=o, stale=true"}},
};
