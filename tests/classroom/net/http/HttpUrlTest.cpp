#include "classroom/net/http/HttpUrl.h"
#include "classroom/net/http/HttpProxyInfo.h"

#include <gtest/gtest.h>

namespace {

TEST(HttpUrl, TakesAddressesApart)
{
    struct Case {
        const char *text;
        const char *hostPort;
        int port;
        const char *path;
        const char *full;
    };
    for (const auto &[text, hostPort, port, path, full] : {
             Case{"http://host", "host", 80, "/", "http://host/"},
             {"  HTTP://Host:0/a", "Host", 80, "/a", "http://Host/a"},
             {"https://h:8443/p?q=1#f", "h:8443", 8443, "/p?q=1#f", "https://h:8443/p?q=1#f"},
             {"https://h:443/", "h", 443, "/", "https://h/"},
             {"http://h:70000/", "h:4464", 4464, "/", "http://h:4464/"},
             {"http://h?a=1", "h", 80, "/?a=1", "http://h/?a=1"},
             {"http://h/a b\r\nX: 1", "h", 80, "/a%20b%0d%0aX:%201", "http://h/a%20b%0d%0aX:%201"},
             {"file:///tmp/a b", "", 0, "/tmp/a b", "file:///tmp/a b"},
         }) {
        CHttpUrl url;
        ASSERT_TRUE(url.Initialize(text)) << text;
        EXPECT_EQ(url.GetHostPort(), hostPort);
        EXPECT_EQ(url.GetPort(), port);
        EXPECT_EQ(url.GetPath(), path);
        EXPECT_EQ(url.GetFullText(), full);
    }
}

TEST(HttpUrl, RefusesWhatItCannotReach)
{
    for (const char *text :
         {"", "host/path", "ftp://host/", "http://:80/", "http://", "http://a\r\nb/", "http://u:p@h/"})
        EXPECT_FALSE(CHttpUrl().Initialize(text)) << text;
}

TEST(HttpUrl, ResolvesLocations)
{
    CHttpUrl base;
    ASSERT_TRUE(base.Initialize("https://h:1/a/b/c?q#f"));
    struct Case {
        const char *location;
        const char *full;
    };
    for (const auto &[location, full] : {
             Case{"http://other/x", "http://other/x"},
             {"//other/x", "https://other/x"},
             {"/x?y=http://z", "https://h:1/x?y=http://z"},
             {"x", "https://h:1/a/b/x"},
             {"../../../x/./y/..", "https://h:1/x/"},
             {"?r", "https://h:1/a/b/c?r"},
         }) {
        const auto target = base.Resolve(location);
        ASSERT_TRUE(target) << location;
        EXPECT_EQ(target->GetFullText(), full);
    }
    for (const char *location : {"javascript:alert(1)", "ftp://h/", "http://"})
        EXPECT_FALSE(base.Resolve(location)) << location;
}

TEST(HttpUrl, MasksQueriesInLogs)
{
    EXPECT_EQ(MaskUrl("http://h/p=1?token=abc=d&b=&c#f"), "http://h/p=1?token=***&b=***&c#f");
}

TEST(HttpProxyInfo, KnowsTheUsualPorts)
{
    struct Case {
        const char *text;
        ProxyType type;
        int port;
    };
    for (const auto &[text, type, port] :
         {Case{" h ", ProxyType::Socks5, 1080}, {"h", ProxyType::Http, 80}, {"h:3128", ProxyType::Http, 3128}}) {
        const auto proxy = CHttpProxyInfo::Create(text, type);
        ASSERT_TRUE(proxy);
        EXPECT_EQ(proxy->GetHost(), "h");
        EXPECT_EQ(proxy->GetPort(), port);
    }
    EXPECT_FALSE(CHttpProxyInfo::Create("  ", ProxyType::Http));
}

} // namespace
