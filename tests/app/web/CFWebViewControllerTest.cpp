#include "app/web/CFWebViewController.h"
#include "platform/ui/Hints.h"
#include "platform/ui/NavigationController.h"
#include "platform/ui/WebPage.h"
#include "tests/app/shell/ShellTest.h"

namespace {

using Article = CFWebViewController::Article;

class CFWebViewControllerTest : public ShellTest
{
protected:
    CFWebViewControllerTest()
    {
        window.setRoot(new ViewController);
        window.show();
    }

    /// What the page shows as its first heading, once it is there.
    QString heading(const CFWebViewController &screen) const
    {
        settle();
        const auto text = std::make_shared<QVariant>();
        screen.findChild<WebPage *>()->call("eval", {"document.querySelector('h1').textContent"},
                                            [text](const QVariant &found) { *text = found; });
        EXPECT_TRUE(waitFor([&] { return text->isValid(); }, 30000));
        return text->toString();
    }
};

TEST_F(CFWebViewControllerTest, AnArticleIsReadOverTheScreenThatAskedForIt)
{
    struct Case {
        Article article;
        const char *heading;
    };
    for (const auto &[article, expected] :
         {Case{Article::Agreement, "Tovani教育用户协定"}, {Article::PointsRules, "Kubit 规则"}}) {
        auto *page = new CFWebViewController(article, "服务协议");
        window.present(new NavigationController(page));
        EXPECT_EQ(heading(*page), expected);
        page->navigationItem().left->tapped();
        EXPECT_EQ(window.top(), window.root());
    }
}

TEST_F(CFWebViewControllerTest, APageThatCannotBeHadSaysSoAndCanBeLeft)
{
    for (const char *address : {"http://127.0.0.1:1/", "file:///etc/passwd", "(null)", ""}) {
        hints::hide();
        auto *page = new CFWebViewController(address, "消息");
        window.present(new NavigationController(page));
        EXPECT_TRUE(waitFor([] { return hints::current() == "加载失败"; })) << address;
        EXPECT_TRUE(findText("这个页面暂时打不开，过一会儿再来看看吧", page)) << "the hint goes, the reason stays";
        page->navigationItem().left->tapped();
        EXPECT_EQ(window.top(), window.root());
    }
}

}
