#include "app/web/CFWebViewController.h"
#include "app/web/CFShareWebView.h"
#include "platform/ui/screens/AlertView.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/WebPage.h"
#include "tests/app/shell/ShellTest.h"
#include "tests/support/CrashPages.h"

#include <QDesktopServices>
#include <QDropEvent>
#include <QFileDialog>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>

namespace {

using Article = CFWebViewController::Article;

class SystemBrowser : public QObject
{
    Q_OBJECT

public:
    SystemBrowser() { QDesktopServices::setUrlHandler("http", this, "show"); }
    ~SystemBrowser() override { QDesktopServices::unsetUrlHandler("http"); }

    Q_INVOKABLE void show(const QUrl &url) { shown << url.path(); }

    QStringList shown;
};

class CFWebViewControllerTest : public ShellTest
{
protected:
    CFWebViewControllerTest()
    {
        window.setRoot(new ViewController);
        window.show();
    }

    // What the page shows as its first heading, once it is there.
    QString heading(const CFWebViewController &screen) const
    {
        settle();
        const auto text = std::make_shared<QVariant>();
        screen.findChild<WebPage *>()->call("eval", {"document.querySelector('h1').textContent"},
                                            [text](const QVariant &found) { *text = found; });
        EXPECT_TRUE(waitFor([&] { return text->isValid(); }));
        return text->toString();
    }

    CFWebViewController *open(const QByteArray &html)
    {
        service.serve(
            "/page", [html](const service::Request &) { return service::Response{.body = html, .type = "text/html"}; });
        auto *page = new CFWebViewController(service.address() + "/page", "消息");
        window.present(new NavigationController(page));
        return page;
    }

    static double number(const CFWebViewController *page, const char *script)
    {
        QVariant answer;
        page->findChild<WebPage *>()->call("eval", {script}, [&](const QVariant &found) { answer = found; });
        EXPECT_TRUE(waitFor([&] { return answer.isValid(); }));
        return answer.toDouble();
    }

    // The browser drops a tap that comes before its first picture.
    [[nodiscard]] static bool tapUntil(const CFWebViewController *page, const std::function<bool()> &isHeard)
    {
        for (int time = 0; time < 5; ++time) {
            tap(page->findChild<WebPage *>());
            if (waitFor(isHeard, 3000))
                return true;
        }
        return false;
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

TEST_F(CFWebViewControllerTest, APageIsReadWhileItsLastPictureIsStillOnTheWay)
{
    service.serve("/notice", [](const service::Request &) {
        return service::Response{.body = "<h1>there</h1><p onclick='alert(1)'>more</p><img src='/counter'>",
                                 .type = "text/html"};
    });
    service.fail("/counter", service::Failure::silence());
    auto *page = new CFWebViewController(service.address() + "/notice", "消息");
    window.present(new NavigationController(page));
    const QSignalSpy loads(page->findChild<WebPage *>(), &WebPage::loaded);
    const auto *hint = page->findChild<HintPanel *>();
    ASSERT_TRUE(hint || waitFor([&] { return (hint = page->findChild<HintPanel *>()); }));
    EXPECT_TRUE(hint->testAttribute(Qt::WA_TransparentForMouseEvents)) << "a page that is slow can be touched";
    EXPECT_TRUE(waitFor([&] { return !page->findChild<HintPanel *>(); }));
    EXPECT_TRUE(loads.isEmpty());
}

TEST_F(CFWebViewControllerTest, OnlyAPageWithoutALayoutForPhonesIsShrunk)
{
    const QByteArray phone = "<!DOCTYPE html><meta name=viewport content='width=device-width'><h1>there</h1>";
    const QByteArray wide = "<div style='width: 980px'>wide</div>";
    const std::tuple<const char *, QByteArray, bool> pages[] = {
        {"without a layout for phones", "<!DOCTYPE html><h1>there</h1>" + wide, true},
        {"with one for wide phones", "<!DOCTYPE html><meta name=Viewport content='width=640'>" + wide, true},
        {"with one and something wide", phone + wide, false},
        {"with a menu that waits beside it",
         "<!DOCTYPE html><style>body { overflow-x: hidden }</style><div style='position: absolute; left: "
         "100%'>menu</div>",
         false},
        {"with something that slides in",
         "<!DOCTYPE html><style>@keyframes in { from { transform: translateX(100vw) } }</style>"
         "<div style='animation: in 1s infinite'>news</div>",
         false},
    };
    for (const auto &[name, html, isShrunk] : pages) {
        SCOPED_TRACE(name);
        auto *page = open(html);
        const auto size = [&] { return number(page, "+(document.documentElement.style.zoom || 1)"); };
        EXPECT_EQ(waitFor([&] { return size() < 1; }, isShrunk ? 10'000 : 500), isShrunk);
        EXPECT_NEAR(size(), isShrunk ? window.width() / 988.0 : 1, 0.02);
        window.setLandscape(true);
        EXPECT_TRUE(waitFor([&] { return !isShrunk || size() > 0.6; }));
        window.setLandscape(false);
        page->dismiss();
    }
}

TEST_F(CFWebViewControllerTest, WhatWasShrunkCanBeEnlarged)
{
    auto *page = open("<!DOCTYPE html><h1>there</h1><div style='width: 980px'>wide</div>");
    const auto size = [&] { return number(page, "devicePixelRatio * (document.documentElement.style.zoom || 1)"); };
    ASSERT_TRUE(waitFor([&] { return size() < 0.5; }));
    const double whole = size();
    const auto press = [&](Qt::Key key) { QTest::keyClick(window.windowHandle(), key, Qt::ControlModifier); };
    for (int time = 0; time < 4; ++time)
        press(Qt::Key_Plus);
    EXPECT_TRUE(waitFor([&] { return size() > 2 * whole; }));
    EXPECT_FALSE(waitFor([&] { return size() < 2 * whole; }, 500)) << "it stays so";
    EXPECT_GT(number(page, "scrollTo(100, 0), scrollX"), 0);
    press(Qt::Key_0);
    EXPECT_TRUE(waitFor([&] { return qFuzzyCompare(size(), whole); }));

    QPointingDevice *screen = QTest::createTouchDevice();
    const auto fingers = [&] { return QTest::touchEvent(window.windowHandle(), screen); };
    const auto left = [](int apart) { return QPoint(180 - apart, 300); };
    const auto right = [](int apart) { return QPoint(180 + apart, 300); };
    fingers().press(1, left(20)).press(2, right(20));
    for (int apart = 20; apart < 120; apart += 5)
        fingers().move(1, left(apart)).move(2, right(apart));
    fingers().release(1, left(120)).release(2, right(120));
    EXPECT_TRUE(waitFor([&] { return number(page, "visualViewport.scale") > 1.5; }));
}

TEST_F(CFWebViewControllerTest, APageThatGrowsWhileItIsSeenFromFartherAwayIsNotShrunkTwice)
{
    auto *page = open("<!DOCTYPE html><h1>there</h1>");
    ASSERT_TRUE(waitFor([&] { return number(page, "document.querySelectorAll('h1').length") == 1; }));
    QTest::keyClick(window.windowHandle(), Qt::Key_Minus, Qt::ControlModifier);
    ASSERT_TRUE(waitFor([&] { return number(page, "devicePixelRatio") < 0.9; }));
    number(page, "(document.body.style.height = '3000px', 1)");
    EXPECT_FALSE(waitFor([&] { return number(page, "+(document.documentElement.style.zoom || 1)") < 1; }, 1000));
}

TEST_F(CFWebViewControllerTest, ALinkThatIsDroppedBesideAFieldLeavesWhatIsTypedThere)
{
    auto *page = open("<!DOCTYPE html><h1>there</h1><input autofocus>");
    ASSERT_TRUE(waitFor([&] { return number(page, "+(document.activeElement.tagName === 'INPUT')") == 1; }));
    const QList<QWidget *> views = page->findChildren<QWidget *>();
    const auto browser = std::ranges::find_if(views, [](auto *view) { return view->inherits("QWebEngineView"); });
    ASSERT_NE(browser, views.end());
    QMimeData link;
    link.setUrls({service.address() + "/pages/site.html"});
    const QPoint beside(100, 400);
    QDragEnterEvent enter(beside, Qt::CopyAction, &link, Qt::LeftButton, {});
    QDropEvent drop(beside, Qt::CopyAction, &link, Qt::LeftButton, {});
    QCoreApplication::sendEvent(*browser, &enter);
    QCoreApplication::sendEvent(*browser, &drop);
    EXPECT_FALSE(waitFor([&] { return number(page, "document.querySelectorAll('input').length") == 0; }, 1000));
}

TEST_F(CFWebViewControllerTest, ADragThatBeginsInATextMarksIt)
{
    NavigationController *stack = open("<!DOCTYPE html><input value='a name'>")->navigation();
    auto *page = new CFWebViewController(service.address() + "/page", "消息");
    stack->push(page);
    ASSERT_TRUE(waitFor([&] { return number(page, "document.querySelectorAll('input').length") == 1; }));
    const QPoint start(12, 18);
    QTest::mouseMove(window.windowHandle(), page->mapTo(&window, start));
    ASSERT_TRUE(waitFor([&] { return window.windowHandle()->cursor().shape() == Qt::IBeamCursor; }));
    drag(page, start, {300, 18});
    EXPECT_TRUE(
        waitFor([&] { return stack->top() != page || number(page, "getSelection().toString().length") == 6; }, 5000));
    EXPECT_EQ(stack->top(), page);
}

TEST_F(CFWebViewControllerTest, APageThatCrashesWhileItLoadsCanBeLoadedAgain)
{
    service.serve("/slow", [](const service::Request &) {
        return service::Response{.body = "<h1>there</h1><script>for (;;);</script>", .type = "text/html"};
    });
    auto *page = new CFWebViewController(service.address() + "/slow", "消息");
    window.present(new NavigationController(page));
    const QSignalSpy loads(page->findChild<WebPage *>(), &WebPage::loaded);
    ASSERT_TRUE(waitFor([&] { return service.requests().size() > 0; }));
    ASSERT_TRUE(waitFor([&] { return (loads.size() > 0 || crashPages() > 0) && findText("重新加载"); }));
    ASSERT_TRUE(waitFor([&] { return loads.size() > 0; }));
    tapText("重新加载");
    EXPECT_TRUE(waitFor([] { return !findText("重新加载"); }, 5000));
}

TEST_F(CFWebViewControllerTest, APageThatAlertsWithoutEndCanBeLeft)
{
    service.serve("/endless", [](const service::Request &) {
        return service::Response{.body = "<script>for (;;) alert('x')</script>", .type = "text/html"};
    });
    window.present(new NavigationController(new CFWebViewController(service.address() + "/endless", "消息")));
    for (const char *answer : {"确定", "确定", "不再显示"}) {
        ASSERT_TRUE(waitFor([&] { return findText(answer); }));
        EXPECT_FALSE(waitFor([&] { return window.findChildren<AlertView *>().size() > 1; }, 100));
        tapText(answer);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    EXPECT_FALSE(waitFor([] { return findText("x"); }, 200));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {20, 42});
    EXPECT_EQ(window.top(), window.root());

    auto *next = new CFWebViewController(service.address() + "/pages/welcome.html", "消息");
    window.present(new NavigationController(next));
    EXPECT_NE(heading(*next), "") << "the next page of the same site is not stuck behind it";
}

TEST_F(CFWebViewControllerTest, WhatTheStudentTapsForIsAskedWhateverAPageHasAskedByItself)
{
    auto *page = open("<!DOCTYPE html><body onclick=\"confirm('sure?'), alert('done')\" style='height: 500px'>"
                      "<script>setTimeout(() => { for (let n = 0; n < 9; ++n) alert('news') })</script>");
    for (const char *answer : {"确定", "确定", "不再显示"})
        ASSERT_TRUE(waitFor([&] { return findText("news") && tapText(answer); })) << answer;
    EXPECT_EQ(number(page, "1"), 1) << "the page goes on";
    const auto finger = [this, screen = QTest::createTouchDevice()] {
        return QTest::touchEvent(window.windowHandle(), screen);
    };
    finger().press(0, {180, 500});
    finger().move(0, {180, 300});
    finger().release(0, {180, 300});
    EXPECT_EQ(number(page, "(alert('more'), 1)"), 1) << "to scroll is not to tap";
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(tapUntil(page, [] { return findText("sure?"); }));
        for (const char *question : {"sure?", "done"}) {
            ASSERT_TRUE(waitFor([&] { return findText(question); })) << question;
            EXPECT_FALSE(findText("不再显示")) << question;
            tapText("确定");
        }
    }
}

TEST_F(CFWebViewControllerTest, APageWaitsForTheStudentsAnswersAndNobodyElseDoes)
{
    const auto *page = open("<!DOCTYPE html><meta charset=gbk><script>setTimeout(() => document.title ="
                            "[alert('first'), confirm('sure?'), confirm('really?'), prompt('name?', 'Li'),"
                            "prompt('why?')].join())</script>");
    QString title;
    QObject::connect(page->findChild<WebPage *>(), &WebPage::titleChanged, [&](const QString &now) { title = now; });
    const auto answer = [](const char *question, const char *button) {
        EXPECT_TRUE(waitFor([&] { return findText(question); })) << question;
        EXPECT_TRUE(tapText(button)) << question;
    };
    ASSERT_TRUE(waitFor([] { return findText("first"); }));
    WebPage other;
    const QSignalSpy loads(&other, &WebPage::loaded);
    other.loadTemplate("question.html");
    EXPECT_TRUE(waitFor([&] { return loads.size() > 0; }));
    EXPECT_FALSE(findText("sure?"));
    answer("first", "确定");
    answer("sure?", "确定");
    answer("really?", "取消");
    EXPECT_TRUE(waitFor([&] { return findText("name?"); }));
    EXPECT_TRUE(findText("网页 127.0.0.1")) << "it cannot pass for a question of the client";
    savePicture(window, "web-prompt");
    answer("name?", "确定");
    answer("why?", "取消");
    EXPECT_TRUE(waitFor([&] { return title == ",true,false,Li,"; })) << title.toStdString();
}

TEST_F(CFWebViewControllerTest, AFieldForAFileTakesThePhotoThatTheStudentChooses)
{
    ASSERT_TRUE(QImage(90, 60, QImage::Format_RGB32).save(home.filePath("me.png")));
    auto *page = open("<!DOCTYPE html><label style='position: fixed; inset: 0'>Your photo<input type=file hidden"
                      " onchange='createImageBitmap(files[0]).then(photo => found = photo.width)'></label>"
                      "<script>found = 0; document.querySelector('input').click()</script>");
    const auto dialog = [this] { return window.findChild<QFileDialog *>(); };
    EXPECT_FALSE(waitFor([&] { return dialog(); }, 300)) << "the student has not tapped";
    for (const bool isChosen : {false, true}) {
        ASSERT_TRUE(tapUntil(page, [&] { return dialog(); }));
        if (isChosen)
            emit dialog()->filesSelected({home.filePath("me.png")});
        dialog()->reject();
        EXPECT_EQ(waitFor([&] { return number(page, "found") == 90; }, isChosen ? 10'000 : 300), isChosen);
    }
}

TEST_F(CFWebViewControllerTest, APageThatFollowsClosedOnesOfItsSiteIsHeard)
{
    auto *first = open("<!DOCTYPE html><h1>there</h1>"); // keeps the process that the others share
    EXPECT_EQ(heading(*first), "there");
    service.serve("/asking", [](const service::Request &) {
        return service::Response{.body = "<!DOCTYPE html><script>setTimeout(() => confirm('sure?'))</script>",
                                 .type = "text/html"};
    });
    for (int round = 0; round < 8; ++round) {
        auto *page = new CFWebViewController(service.address() + "/asking", "消息");
        first->navigation()->push(page);
        EXPECT_TRUE(waitFor([] { return tapText("确定"); }, 3000)) << round;
        first->navigation()->pop();
    }
}

TEST_F(CFWebViewControllerTest, APageThatIsLeftWhileItAsksHoldsNothingUp)
{
    const QByteArray asking = "<!DOCTYPE html><h1>there</h1><script>setTimeout(() => {"
                              "document.querySelector('h1').textContent = confirm('sure?') })</script>";
    auto *page = open(asking);
    ASSERT_TRUE(waitFor([] { return findText("sure?"); }));
    service.serve("/notice", [](const service::Request &) {
        return service::Response{.body = "<h1>next</h1>", .type = "text/html"};
    });
    auto *notice = new CFWebViewController(service.address() + "/notice", "消息");
    page->navigation()->push(notice);
    EXPECT_EQ(heading(*notice), "next");
    EXPECT_FALSE(findText("sure?"));
    EXPECT_EQ(number(page, "confirm('again?') ? 1 : 2"), 2) << "nor does it ask in the name of the next one";
    page->navigation()->pop();
    EXPECT_EQ(heading(*page), "false");
    page->dismiss();

    page = open(asking);
    ASSERT_TRUE(waitFor([] { return findText("sure?"); }));
    page->dismiss();
    EXPECT_FALSE(findText("sure?"));
    EXPECT_EQ(heading(*open("<h1>next</h1>")), "next");
}

TEST_F(CFWebViewControllerTest, ALongQuestionIsCut)
{
    open("<!DOCTYPE html><script>setTimeout(() => {"
         "const question = JSON.stringify(['alert', 'x'.repeat(3e5)]), request = new XMLHttpRequest;"
         "request.open('GET', 'ask:1?' + encodeURIComponent(question)); request.send() })</script>");
    EXPECT_TRUE(waitFor([] { return findText(QString(5000, 'x')); }, 3000));
}

TEST_F(CFWebViewControllerTest, WhatAFormSendsToANewWindowArrives)
{
    service.serve("/result", [](const service::Request &request) {
        return service::Response{.body = "<h1>" + request["number"].toUtf8() + "!</h1>", .type = "text/html"};
    });
    for (const char *send : {"(document.forms[0].submit(), 1)", "(document.forms[0].requestSubmit(), 1)"}) {
        auto *page = open("<!DOCTYPE html><form action='/result' method='post' target='_blank'>"
                          "<input name='number' value='2016'></form>");
        ASSERT_TRUE(waitFor([&] { return number(page, "document.forms.length") == 1; }));
        number(page, send);
        EXPECT_TRUE(waitFor([&] { return number(page, "document.querySelectorAll('h1').length") == 1; })) << send;
        EXPECT_EQ(heading(*page), "2016!") << send;
        page->dismiss();
    }
}

TEST_F(CFWebViewControllerTest, APageThatAsksForThePlaceHearsNo)
{
    const auto *page = open("<!DOCTYPE html><script>refused = 0;"
                            "navigator.geolocation.getCurrentPosition(() => {}, () => refused = 1)</script>");
    EXPECT_TRUE(waitFor([&] { return number(page, "refused") == 1; }, 5000));
}

TEST_F(CFWebViewControllerTest, AFrameWithoutAnAddressIsHeardToo)
{
    open("<!DOCTYPE html><iframe></iframe><script>setTimeout(() => frames[0].alert('done'))</script>");
    EXPECT_TRUE(waitFor([] { return findText("done"); }));
}

TEST_F(CFWebViewControllerTest, AQuestionGoesWithThePageThatCrashes)
{
    open("<!DOCTYPE html><script>setTimeout(() => confirm('sure?'))</script>");
    ASSERT_TRUE(waitFor([] { return findText("sure?"); }));
    EXPECT_GT(crashPages(), 0);
    EXPECT_TRUE(waitFor([] { return findText("重新加载") && !findText("sure?"); }));
}

TEST_F(CFWebViewControllerTest, APageThatWouldRatherBeKeptCanBeLeft)
{
    auto *page = open("<!DOCTYPE html><script>function dispatchEvent() {}"
                      "onbeforeunload = event => { localStorage.draft = 7; return event.returnValue = 'stay' }</script>"
                      "<a href='/pages/welcome.html' style='display: block; height: 300px'>more</a>");
    ASSERT_TRUE(waitFor([&] { return number(page, "document.links.length") == 1; }));
    const QSignalSpy loads(page->findChild<WebPage *>(), &WebPage::loaded);
    EXPECT_TRUE(tapUntil(page, [&] { return loads.size() > 0 && number(page, "document.links.length") == 0; }));
    EXPECT_EQ(number(page, "localStorage.draft"), 7) << "it has saved what was typed";
}

TEST_F(CFWebViewControllerTest, ALinkThatIsTappedAgainHasNotFailed)
{
    service.serve("/slow", [](const service::Request &) {
        return service::Response{.body = "<h1>there</h1>", .type = "text/html"};
    });
    service.fail("/slow", service::Failure::slow(1000));
    auto *page = open("<!DOCTYPE html><a href='/slow'>more</a>");
    ASSERT_TRUE(waitFor([&] { return number(page, "document.links.length") == 1; }));
    for (int time = 0; time < 2; ++time) {
        number(page, "(document.links[0].click(), 1)");
        EXPECT_FALSE(waitFor([] { return hints::current() == "加载失败"; }, 300));
        EXPECT_TRUE(page->findChild<HintPanel *>()) << "it is still on its way";
    }
}

TEST_F(CFWebViewControllerTest, OnlyADocumentGoesToTheSystemAndOnlyByATap)
{
    struct Case {
        const char *address, *type;
        bool isDocument;
    };
    SystemBrowser browser;
    for (const auto &[address, type, isDocument] : {Case{"/notice.pdf", "application/pdf", true},
                                                    {"/notice.DOC", "application/octet-stream", true},
                                                    {"/download.aspx", "application/pdf", true},
                                                    {"/notice.exe", "application/octet-stream", false},
                                                    {"/notice.desktop", "application/x-desktop", false},
                                                    {"/notice.jar", "application/java-archive", false}}) {
        SCOPED_TRACE(address);
        service.serve(address, [type = type](const service::Request &) {
            return service::Response{.body = "%PDF-1.4", .type = type};
        });
        auto *pushed = new CFWebViewController(service.address() + address, "消息");
        window.present(new NavigationController(pushed));
        ASSERT_TRUE(waitFor([&] { return findText(isDocument ? "打开" : "页面无法显示"); }));
        EXPECT_EQ(browser.shown, QStringList());
        savePicture(window, isDocument ? "web-document" : "web-file");
        EXPECT_EQ(tapText("打开"), isDocument);
        pushed->dismiss();

        auto *page = open("<!DOCTYPE html><h1>there</h1><a href='" + QByteArray(address)
                          + "' style='display: block; height: 300px'>more</a>");
        ASSERT_TRUE(waitFor([&] { return number(page, "document.links.length") == 1; }));
        hints::hide();
        number(page, "(document.links[0].click(), 1)");
        ASSERT_TRUE(waitFor([&] { return isDocument ? tapText("确定") : hints::current() == "加载失败"; }));
        EXPECT_EQ(browser.shown, isDocument ? QStringList(2, address) : QStringList());
        hints::hide();
        EXPECT_TRUE(
            tapUntil(page, [&] { return isDocument ? browser.shown.size() == 3 : hints::current() == "加载失败"; }));
        number(page, "(document.links[0].click(), 1)");
        EXPECT_TRUE(waitFor([&] { return isDocument ? tapText("取消") : hints::current() == "加载失败"; }))
            << "each tap leads to one file";
        EXPECT_EQ(browser.shown.size(), isDocument ? 3 : 0);
        EXPECT_EQ(heading(*page), "there");
        page->dismiss();
        browser.shown.clear();
    }
}

TEST_F(CFWebViewControllerTest, AFileOfAPageThatWasLeftIsNotTakenForOneOfTheNext)
{
    SystemBrowser browser;
    for (const QString address : {"/left.pdf", "/next.pdf"}) {
        service.serve(address, [](const service::Request &) {
            return service::Response{.body = "%PDF-1.4", .type = "application/pdf"};
        });
        service.fail(address, service::Failure::slow(1000));
        auto *page = open("<!DOCTYPE html><a download href='" + address.toUtf8() + "'>more</a>");
        ASSERT_TRUE(waitFor([&] { return number(page, "document.links.length") == 1; }));
        tap(page->findChild<WebPage *>());
        number(page, "(document.links[0].click(), 1)");
        ASSERT_TRUE(waitFor([&] { return !service.requests(address).isEmpty(); }));
        if (address == "/left.pdf")
            page->dismiss();
    }
    EXPECT_TRUE(waitFor([&] { return !browser.shown.isEmpty(); }));
    EXPECT_EQ(browser.shown, QStringList("/next.pdf"));
}

TEST_F(CFWebViewControllerTest, AFileThatAPageMakesItselfIsToldToFail)
{
    auto *page = open("<!DOCTYPE html><a download href='data:application/pdf,text'>more</a>");
    ASSERT_TRUE(waitFor([&] { return number(page, "document.links.length") == 1; }));
    hints::hide();
    number(page, "(document.links[0].click(), 1)");
    EXPECT_TRUE(waitFor([] { return hints::current() == "加载失败"; }, 5000));
}

TEST_F(CFWebViewControllerTest, APageThatAsksToShareWithoutEndIsNotHeard)
{
    service.serve("/endless", [](const service::Request &) {
        return service::Response{.body =
                                     "<script>n = 0; setInterval(() => { share(); document.title = ++n }, 10)</script>",
                                 .type = "text/html"};
    });
    auto *screen = new CFShareWebView({{"url", service.address() + "/endless"}}, true);
    window.present(new NavigationController(screen));
    const QSignalSpy calls(screen->findChild<WebPage *>(), &WebPage::titleChanged);
    const auto asksOften = [&] { return waitFor([&, before = calls.size()] { return calls.size() > before + 20; }); };
    ASSERT_TRUE(waitFor([] { return findText("取消"); }));
    ASSERT_TRUE(asksOften());
    tapText("取消");
    ASSERT_TRUE(asksOften());
    EXPECT_FALSE(findText("取消"));
}

TEST_F(CFWebViewControllerTest, WhatAPageKeepsOfAStudentIsForNobodyElse)
{
    service.serve("/visits", [](const service::Request &) {
        return service::Response{.body = "<h1></h1><script>"
                                         "document.querySelector('h1').textContent ="
                                         " (localStorage.visits ?? '') + document.cookie + '!';"
                                         "localStorage.visits = 'again'; document.cookie = 'a=1'</script>",
                                 .type = "text/html"};
    });
    for (const char *found : {"!", "againa=1!", "!"}) {
        auto *page = new CFWebViewController(service.address() + "/visits", "消息");
        window.present(new NavigationController(page));
        EXPECT_EQ(heading(*page), found);
        page->dismiss();
        if (QString(found).startsWith("again"))
            session::forget();
    }
    EXPECT_TRUE(waitFor([] {
        return std::ranges::count_if(qApp->children(), [](auto *one) { return one->inherits("QWebEngineProfile"); })
            == 1;
    })) << "and goes with the last page of theirs";
}

}

#include "CFWebViewControllerTest.moc"
