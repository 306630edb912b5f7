#include "classroom/net/http/HttpParser.h"

#include <gtest/gtest.h>

namespace {

// Feeds the answer in pieces of every size and expects the same outcome from each.
void expectBody(const std::string &answer, const std::string &body, const std::string &behind = "")
{
    for (std::size_t piece = 1; piece <= answer.size(); ++piece) {
        CHttpParser parser;
        std::string left;
        for (std::size_t at = 0; at < answer.size(); at += piece) {
            std::string_view bytes = std::string_view(answer).substr(at, piece);
            ASSERT_TRUE(parser.Parse(bytes)) << answer << " in pieces of " << piece;
            left += bytes;
        }
        EXPECT_TRUE(parser.IsFinished()) << answer;
        EXPECT_EQ(parser.TakeContent(), body) << answer;
        EXPECT_EQ(left, behind) << answer;
    }
}

TEST(HttpParser, FindsTheEndOfABody)
{
    expectBody("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhellomore", "hello", "more");
    expectBody("HTTP/1.1 200\r\ncontent-length: 0\r\n\r\n", "");
    expectBody("HTTP/1.1 204 No Content\r\nContent-Length: 5\r\n\r\n", "");
    expectBody("HTTP 200 OK\r\nContent-Length: 1\r\n\r\nx", "x");
    expectBody("HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\nx", "x");
    expectBody("HTTP/1.1 200 OK\r\nTransfer-Encoding: Chunked\r\n\r\n"
               "5;note=1\r\nhello\r\n 0A \r\n, chunked!\r\n0\r\nTrailer: 1\r\n\r\nmore",
               "hello, chunked!", "more");
}

TEST(HttpParser, ReadsABodyWithoutLengthUntilTheConnectionEnds)
{
    CHttpParser parser;
    for (std::string_view bytes : {"HTTP/1.0 200 OK\r\n\r\nab", "cd"})
        ASSERT_TRUE(parser.Parse(bytes));
    EXPECT_FALSE(parser.IsFinished());
    EXPECT_TRUE(parser.RunsUntilClose());
    EXPECT_TRUE(parser.ParseEnd());
    EXPECT_EQ(parser.TakeContent(), "abcd");
}

TEST(HttpParser, NoticesACutBody)
{
    CHttpParser parser;
    std::string_view bytes = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhell";
    ASSERT_TRUE(parser.Parse(bytes));
    EXPECT_FALSE(parser.ParseEnd());
}

TEST(HttpParser, GivesAChunkOnceItIsWhole)
{
    CHttpParser parser;
    std::string_view bytes = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nabcd\r\n4\r\nef";
    ASSERT_TRUE(parser.Parse(bytes));
    EXPECT_EQ(parser.TakeContent(), "abcd");
    bytes = "gh";
    ASSERT_TRUE(parser.Parse(bytes));
    EXPECT_EQ(parser.TakeContent(), "efgh");
}

TEST(HttpParser, RefusesWhatIsNoHttp)
{
    const std::string chunked = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
    for (const std::string &answer : {
             std::string("HTTP/2.0 200 OK\r\n"),
             std::string("SSH-2.0 200\r\n"),
             std::string("HTTP/1.1 200 OK\n"),
             std::string("\r\n"),
             std::string("HTTP/1.1 200 OK\r\nContent-Length: -5\r\n\r\n"),
             std::string("HTTP/1.1 200 OK\r\nContent-Length: 99999999999999999999\r\n\r\n"),
             "HTTP/1.1 200 OK\r\n" + std::string(1 << 20, 'x'),
             chunked + "xyz\r\n",
             chunked + "0x5\r\n",
             chunked + "1000001\r\n",
             chunked + "1\r\nabc",
             chunked + std::string(1 << 20, '1'),
         }) {
        CHttpParser parser;
        std::string_view bytes = answer;
        EXPECT_FALSE(parser.Parse(bytes)) << answer.substr(0, 100);
    }
}

TEST(HttpHeaderMgr, JoinsWhatIsSetAgain)
{
    CHttpRequestHeaderMgr head;
    head.uri = "/";
    for (const auto &[name, value] : {std::pair{"HOST", " a "},
                                      {"Accept", "x"},
                                      {"Range", "1"},
                                      {"Host", "b"},
                                      {" accept ", "y"},
                                      {"Own-Name", "z"},
                                      {"range", ""},
                                      {"Range", "2"}})
        EXPECT_TRUE(head.SetHeader(name, value));
    for (const auto &[name, value] : {std::pair{"", "x"}, {"a:b", "x"}, {"a b", "x"}, {"Own-Name", "1\r\nEvil: 2"}})
        EXPECT_FALSE(head.SetHeader(name, value)) << name;
    EXPECT_EQ(head.BuildHead(), "GET / HTTP/1.1\r\nHost: b\r\nAccept: x, y\r\nOwn-Name: z\r\nRange: 2\r\n\r\n");

    CHttpResponseHeaderMgr answer;
    for (const char *line : {"HTTP/1.1 401 Who are you?", "WWW-Authenticate: NTLM", "www-authenticate: Basic"})
        EXPECT_TRUE(answer.ParseLine(line));
    EXPECT_EQ(answer.status, 401);
    EXPECT_EQ(answer.reason, "Who are you?");
    EXPECT_EQ(*answer.GetHeader("WWW-Authenticate"), "NTLM\nBasic");
}

} // namespace
