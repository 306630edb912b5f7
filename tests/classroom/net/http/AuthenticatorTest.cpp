#include "classroom/net/http/Authenticator.h"

#include "classroom/base/TextUtils.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

const HttpRequestLine request = {"GET", "/dir/index.html"};

TEST(Authenticator, AnswersBasic)
{
    EXPECT_EQ(GenerateCredentials("basic realm=\"x\"", request, {"Aladdin", "open sesame"}),
              "Basic QWxhZGRpbjpvcGVuIHNlc2FtZQ==");
    EXPECT_EQ(GenerateCredentials("Basic", request, {"", "open sesame"}), "");
}

TEST(Authenticator, AnswersDigestWithoutProtection)
{
    // The values of RFC 2069, with its erratum.
    EXPECT_EQ(GenerateCredentials("Digest realm=\"testrealm@host.com\", nonce=\"dcd98b7102dd2f0e8b11d0f600bfb0c093\", "
                                  "qop=\"auth-int\", opaque=\"5ccc069c403ebaf9f0171e9517f40e41\"",
                                  request, {"Mufasa", "CircleOfLife"}),
              "Digest username=\"Mufasa\", realm=\"testrealm@host.com\", nonce=\"dcd98b7102dd2f0e8b11d0f600bfb0c093\", "
              "uri=\"/dir/index.html\", response=\"1949323746fe6a43ef61f9606e7febea\", "
              "opaque=\"5ccc069c403ebaf9f0171e9517f40e41\"");
}

TEST(Authenticator, AnswersDigestWithProtection)
{
    const std::string answer = GenerateCredentials("DIGEST realm=r, nonce=n , qop=\"auth-int,auth\",algorithm=md5-SESS",
                                                   request, {"a\"b", "p"});
    const std::size_t at = answer.find("cnonce=\"") + 8;
    const std::string nonce = answer.substr(at, answer.find('"', at) - at);
    EXPECT_EQ(nonce.size(), 16u);
    const std::string user = MD5HexString(MD5Digest("a\"b:r:p") + ":n:" + nonce);
    const std::string response =
        MD5HexString(user + ":n:00000001:" + nonce + ":auth:" + MD5HexString("GET:/dir/index.html"));
    EXPECT_EQ(answer,
              "Digest username=\"a\\\"b\", realm=\"r\", nonce=\"n\", uri=\"/dir/index.html\", "
              "algorithm=MD5-sess, response=\""
                  + response + "\", qop=auth, nc=00000001, cnonce=\"" + nonce + "\"");
}

TEST(Authenticator, LeavesWhatItCannotAnswer)
{
    for (const char *challenge : {"", "NTLM", "Digest", "Digest realm=\"r", "Digest realm=\"r\", nonce",
                                  "Digest realm=r, nonce=n, algorithm=SHA-256"})
        EXPECT_EQ(GenerateCredentials(challenge, request, {"user", "password"}), "") << challenge;
}

TEST(Authenticator, ChoosesAmongChallenges)
{
    const std::string_view chosen = ChooseChallenge("NTLM\nDigest realm=\"a b\", stale=TRUE\nBasic");
    EXPECT_EQ(chosen, "Digest realm=\"a b\", stale=TRUE");
    EXPECT_TRUE(IsStale(chosen));
    EXPECT_EQ(GetRealm(chosen), "a b");
    EXPECT_EQ(ChooseChallenge("NTLM\nNegotiate"), "");
}

} // namespace
