/*
 * Drives the sharing of an invitation through a test window. A notice becomes a web page set as
 * the root, its right navigation item or a call from the page asks to share, and the tests look
 * for the texts that then appear. What appears depends on settings, on whether someone is signed
 * in and on the configured installedApps, so these are set before the step that reads them.
 */
#include "app/web/CFShareWebView.h"
#include "app/web/CnTopShareView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/WebPage.h"
#include "tests/app/shell/ShellTest.h"

namespace {

class ShareTest : public ShellTest
{
protected:
    ShareTest() { window.show(); }
    // The last test changes installedApps, which outlives the fixture, so it is put back for
    // whichever test runs next.
    ~ShareTest() override { configuration::set("installedApps", "wechat qq"); }

    // Opens the page of a notice that comes with this to share.
    void open(const QVariantMap &share, bool mayShare = true)
    {
        const QVariantMap notice{
            {"des", "邀请同学"}, {"url", service.address() + "/pages/invite.html"}, {"share_content", share}};
        // A second call replaces both page and root, so the helpers act on the page opened last.
        page = new CFShareWebView(notice, mayShare);
        window.setRoot(new NavigationController(page));
    }

    // Needs a page opened with mayShare true, since otherwise the right item is null.
    void pressShare() const { page->navigationItem().right->tapped(); }

    CFShareWebView *page = nullptr;
};

TEST_F(ShareTest, TheLinkNamesTheStudentAndHidesTheMiddleOfTheAccount)
{
    signIn();
    settings.set(keys::uid, 10001);
    const QString own = service.address() + "/pages/invite.html";
    struct Case {
        QVariantMap share;
        QString account;
        QString title;
        QString link;
    };
    for (const auto &[share, account, title, link] : {
             Case{{{"share_url", "http://t.example/go"}, {"share_title", "一起学"}},
                  "13800000001",
                  "一起学",
                  "http://t.example/go?uid=10001&mobile=138****0001"},
             {{{"share_url", "http://t.example/go?from=app"}, {"share_title", "一起学"}},
              "13800000001",
              "一起学",
              "http://t.example/go?from=app&uid=10001&mobile=138****0001"},
             {{{"share_url", "http://t.example/go"}},
              "a@b.c",
              "邀请同学",
              "http://t.example/go?uid=10001&mobile=a@b****"},
             {{{"share_url", "javascript:void 0"}}, "13800000001", "邀请同学", own + "?uid=10001&mobile=138****0001"},
             {{}, "13800000001", "邀请同学", own + "?uid=10001&mobile=138****0001"},
         }) {
        settings.set(keys::account, account);
        open(share);
        pressShare();
        ASSERT_TRUE(tapText("微信好友"));
        EXPECT_TRUE(findText(title));
        EXPECT_TRUE(findText(link)) << qPrintable(link);
        // Clears the texts of this round, as the next one may expect the same title.
        tapText("取消");
    }
}

TEST_F(ShareTest, AStrangerIsAskedToSignIn)
{
    open({});
    pressShare();
    EXPECT_FALSE(findText("微信好友"));
    ASSERT_TRUE(tapText("取消"));
    // Declining leaves the user on the page, whereas agreeing below puts another screen on top.
    EXPECT_EQ(window.top(), window.root());
    pressShare();
    ASSERT_TRUE(tapText("确定"));
    EXPECT_NE(window.top(), window.root());
}

TEST_F(ShareTest, ThePageItselfMayAskForIt)
{
    signIn();
    open({});
    // Reads page at the time of the call, so after the second open it asks the new page.
    const auto ask = [this] { page->findChild<WebPage *>()->call("share", {}); };
    ask();
    EXPECT_TRUE(waitFor([] { return findText("微信好友"); }));
    tapText("取消");
    open({}, false);
    // Without permission the button is gone, yet the request from the page still opens the sheet.
    EXPECT_FALSE(page->navigationItem().right);
    ask();
    ASSERT_TRUE(waitFor([] { return findText("微信好友"); }));
    tapText("微信好友");
    EXPECT_TRUE(findText(configuration::text("weChatSharePage"))) << "it has no invitation to share";
}

TEST_F(ShareTest, WhatWaitsInAnotherScreenIsInNobodysWay)
{
    signIn();
    open({});
    pressShare();
    auto *next = new CFShareWebView({{"url", service.address() + "/pages/invite.html"}}, true);
    page->navigation()->push(next);
    window.leadElsewhere();
    // The first sheet was never cancelled, so the request below also proves that a sheet left
    // behind does not block a new one.
    EXPECT_FALSE(findText("微信好友"));
    next->findChild<WebPage *>()->call("share", {});
    EXPECT_TRUE(waitFor([] { return findText("微信好友"); }));
}

TEST_F(ShareTest, OnlyInstalledProgramsAreOffered)
{
    struct Case {
        const char *installed;
        int channels;
    };
    // Each installed program brings two channels, so both give 4, qq alone 2 and an empty list 0.
    for (const auto &[installed, channels] : {Case{"wechat qq", 4}, {"qq", 2}, {"", 0}}) {
        configuration::set("installedApps", installed);
        CnTopShareView::show({}, &window);
        // The second call must not stack another sheet: one tap on cancel below has to leave none.
        CnTopShareView::show({}, &window);
        int offered = 0;
        for (const char *name : {"朋友圈", "微信好友", "QQ好友", "QQ空间"})
            offered += findText(name) != nullptr;
        EXPECT_EQ(offered, channels) << installed;
        ASSERT_TRUE(tapText("取消"));
        EXPECT_FALSE(findText("取消")) << "one sheet at a time";
    }
}

}
