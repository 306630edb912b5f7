#include "tests/classroom/fuzz/Fuzz.h"

#include "classroom/net/http/Authenticator.h"
#include "classroom/net/http/HttpParser.h"
#include "classroom/net/http/HttpUrl.h"

#include <cstdlib>

static std::string_view text(std::span<const std::uint8_t> input)
{
    return {reinterpret_cast<const char *>(input.data()), input.size()};
}

// The first byte says where the answer is cut in two.
static void parseAnswer(std::span<const std::uint8_t> input)
{
    if (input.empty())
        return;
    const std::string_view answer = text(input.subspan(1));
    const std::size_t cut = std::min<std::size_t>(input[0], answer.size());
    CHttpParser parser;
    std::size_t length = 0;
    for (std::string_view part : {answer.substr(0, cut), answer.substr(cut)}) {
        if (!parser.Parse(part))
            return;
        length += parser.TakeContent().size();
    }
    if (length > answer.size())
        std::abort();
}

static void parseUrl(std::span<const std::uint8_t> input)
{
    CHttpUrl url, again;
    if (url.Initialize(text(input)) && !url.GetHost().empty() && !again.Initialize(url.GetFullText()))
        std::abort();
    CHttpUrl base;
    if (base.Initialize("http://host/a/b?c"))
        (void)base.Resolve(text(input));
}

static void answerChallenge(std::span<const std::uint8_t> input)
{
    const std::string_view challenge = ChooseChallenge(text(input));
    (void)GetRealm(challenge);
    (void)GenerateCredentials(challenge, {"GET", "/"}, {"user", "password"});
}

static const FuzzTarget targets[] = {
    {"httpAnswer", parseAnswer,
     {"\x1eHTTP/1.1 200 OK\r\nContent-Length: 5\r\nServer: x\r\n\r\nhello",
      "\x37HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5;a=b\r\nhello\r\n0\r\nTrailer: 1\r\n\r\n"}},
    {"httpUrl", parseUrl, {"https://host:8443/a/../b?c=d#e", "//host/./x", "?q"}},
    {"httpChallenge", answerChallenge,
     {"NTLM\nDigest realm=\"a b\", nonce=\"n\", qop=\"auth,auth-int\", algorithm=MD5-sess, opaque=o, stale=true"}},
};
