#include "classroom/ui/facade/proxies.h"
#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/ProxyMgr.h"
#include "classroom/ui/facade/BKRoomEvent.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

TEST(Proxies, OfTheDesktopAreNamedInTheEnginesWords)
{
    const QNetworkProxy web(QNetworkProxy::HttpProxy, "proxy", 3128),
        socks(QNetworkProxy::Socks5Proxy, "10.0.0.1", 1080, "a@b", "p:w"), direct(QNetworkProxy::NoProxy);
    EXPECT_THAT(proxies::textsOf({web, socks, direct, web}),
                ElementsAre("http://proxy:3128", "socks5://a%40b:p%3Aw@10.0.0.1:1080"));
    EXPECT_THAT(proxies::textsOf({direct, web}), ElementsAre());
}

// Whatever those are: what was there before has gone.
TEST(Proxies, OfTheDesktopAreLookedUpForEveryLesson)
{
    CProxyManager &known = CSingletonT<CProxyManager>::Instance();
    const auto isLastLessons = [](const auto &proxy) { return proxy->GetHost() == "last-lesson"; };
    known.SetProxies({"http://last-lesson:80"});
    BKBroadcastManager &manager = BKBroadcastManager::sharedBroadcastManager();
    EXPECT_TRUE(manager.connectBroadcastWithConnectInfo({.domain = "127.0.0.1:1", .roomNumber = "1"}));
    EXPECT_TRUE(waitFor([&] { return std::ranges::none_of(known.GetProxyInfo("school", false), isLastLessons); }));
    manager.invalidate();
}

class ProxyLogin : public testing::Test
{
protected:
    ProxyLogin()
    {
        if (!engine.GetMainThread()) { // an earlier lesson may have left it running
            EXPECT_EQ(engine.Initialize(), UC_OK);
        }
    }

    std::optional<bool> answerTo(const std::shared_ptr<CHttpProxyInfo> &proxy, const std::function<void()> &person)
    {
        std::optional<bool> given;
        const auto request =
            CSingletonT<CAuthInfoGetter>::Instance().AsyncGet(proxy, "the office", [&](bool is) { given = is; });
        engine.GetMainThread()->HeartBeatOnce();
        person();
        engine.GetMainThread()->HeartBeatOnce();
        return given;
    }

    CThreadManager &engine = CThreadManager::Instance();
    BKRoomEvent lesson{BKBroadcastManager::sharedBroadcastManager()};
    const std::unique_ptr<Window> window = showScreen(new ViewController);
    const std::shared_ptr<CHttpProxyInfo> office = CHttpProxyInfo::Create("proxy:3128", ProxyType::Http),
                                          home = CHttpProxyInfo::Create("home:80", ProxyType::Http);
};

TEST_F(ProxyLogin, IsAskedForOnceInOneAlert)
{
    const auto logIn = [&] {
        ASSERT_TRUE(findText("proxy:3128\nthe office"));
        type(findText(text("proxy.name")), "ann");
        type(findText(text("proxy.password")), "s3cret");
        savePicture(*window, "proxy-login");
        tapText(text("ok"));
    };
    EXPECT_EQ(answerTo(office, logIn), true);
    EXPECT_EQ(office->GetCredentials(), (HttpCredentials{"ann", "s3cret"}));

    EXPECT_EQ(answerTo(home, [] { tapText(text("cancel")); }), false);
    EXPECT_EQ(answerTo(home, [] { EXPECT_FALSE(findText(text("proxy.name"))); }), false);
}

}
