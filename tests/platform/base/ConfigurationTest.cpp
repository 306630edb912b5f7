#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"

#include <gtest/gtest.h>

TEST(Configuration, AllowsPlainHttpOnlyToListedHosts)
{
    struct Case {
        const char *url;
        bool allowed;
    };
    for (auto [url, allowed] : {Case{"http://127.0.0.1:8090/v1", true},
                                {"https://example.com/", true},
                                {"http://example.com/", false},
                                {"file:///etc/passwd", false},
                                {"javascript:1", false}})
        EXPECT_EQ(configuration::allows(QUrl(url)), allowed) << url;
}

TEST(Texts, FindsTheWordingBehindAKey)
{
    EXPECT_EQ(text("ok"), "确定");
    EXPECT_EQ(text("no such key"), "no such key");
}
