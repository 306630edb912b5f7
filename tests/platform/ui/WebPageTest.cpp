#include "platform/ui/screens/WebPage.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/CrashPages.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QJsonObject>
#include <QScopeGuard>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>

namespace {

class PageScreen : public ViewController
{
public:
    void viewDidLoad() override
    {
        page = new WebPage(this);
        place(page, [this] { return rect(); });
        page->offer("useCanvasWithQuesID", [this](const QJsonArray &values) { calls.append(values); });
        page->offer("framesSee", [this](const QJsonArray &values) { framesSee = values[0].toString(); });
        connect(page, &WebPage::loaded, this, [this](bool success) {
            ++loads;
            succeeded = success;
        });
    }

    WebPage *page = nullptr;
    QList<QJsonArray> calls;
    QString framesSee;
    int loads = 0;
    bool succeeded = false;
};

class WebPageTest : public testing::Test
{
protected:
    QVariant ask(const QString &function, const QJsonArray &arguments)
    {
        QVariant answer;
        bool answered = false;
        screen->page->call(function, arguments, [&](const QVariant &value) {
            answer = value;
            answered = true;
        });
        EXPECT_TRUE(waitFor([&] { return answered; }));
        return answer;
    }

    PageScreen *screen = new PageScreen;
    std::unique_ptr<Window> window = showScreen(screen);
};

TEST_F(WebPageTest, OurPageAndItsScreenCallEachOther)
{
    screen->page->loadTemplate("question.html");
    // Asked for while the page loads. Nothing in the text may be taken for script.
    const QString title = "</script>'\"\\\u2028${1+1} 你好";
    EXPECT_EQ(ask("dealData", {QJsonObject{{"title", title}}}).toInt(), title.size());
    EXPECT_TRUE(screen->succeeded);
    ASSERT_TRUE(waitFor([&] { return !screen->calls.isEmpty(); }));
    EXPECT_EQ(screen->calls.first(), (QJsonArray{1021, "1"}));
    ASSERT_TRUE(waitFor([&] { return !screen->framesSee.isEmpty(); }));
    EXPECT_EQ(screen->framesSee, "undefined,undefined");
    QTest::qWait(200);
    savePicture(*window, "web-page");
}

TEST_F(WebPageTest, APageThatFollowsClosedOnesHasOneChannel)
{
    screen->page->loadTemplate("question.html"); // keeps the process that the others share
    ASSERT_TRUE(waitFor([&] { return screen->loads == 1; }));
    static QStringList complaints;
    const auto before = qInstallMessageHandler([](auto, const auto &, const QString &line) { complaints << line; });
    const auto restore = qScopeGuard([=] { qInstallMessageHandler(before); });
    for (int round = 0; round < 8; ++round) {
        WebPage page(screen);
        int calls = 0;
        page.offer("useCanvasWithQuesID", [&](const QJsonArray &) { ++calls; });
        page.offer("framesSee", [](const QJsonArray &) {});
        page.loadTemplate("question.html");
        ASSERT_TRUE(waitFor([&] { return calls > 0; })) << round;
    }
    EXPECT_EQ(complaints.filter("TypeError").join('\n').toStdString(), "");
}

TEST_F(WebPageTest, OurPageShowsPicturesOfTheApplicationsFoldersOnly)
{
    const QTemporaryDir elsewhere;
    const QString own = folders::temporary() + "/答案 1.jpg";
    const QString foreign = elsewhere.filePath("1.jpg");
    const QString linked = folders::temporary() + "/linked.jpg";
    const QImage picture(40, 30, QImage::Format_RGB32);
    ASSERT_TRUE(picture.save(own) && picture.save(foreign));
    QFile::remove(linked);
    ASSERT_TRUE(QFile::link(foreign, linked));

    screen->page->loadTemplate("question.html");
    ASSERT_TRUE(waitFor([&] { return screen->calls.size() == 1; }));
    struct Case {
        QString address;
        int width;
    };
    const QString above = folders::temporary() + "/../../../../etc/hostname";
    for (const auto &[address, width] : {Case{"picture:" + own, 40},
                                         {"picture:" + foreign, 0},
                                         {"picture:" + linked, 0},
                                         {"picture:" + above, 0},
                                         {"file://" + own, 0}}) {
        screen->calls.clear();
        screen->page->call("showPicture", {address});
        ASSERT_TRUE(waitFor([&] { return !screen->calls.isEmpty(); }));
        EXPECT_EQ(screen->calls.first()[0].toInt(), width) << qPrintable(address);
    }
}

TEST_F(WebPageTest, OurPageReportsByGoingElsewhere)
{
    QString reported;
    screen->page->mayOpen = [&](const QString &address) {
        if (address.contains("problem"))
            reported = address;
        return reported.isEmpty();
    };
    screen->page->loadTemplate("question.html");
    ask("answer", {});
    ASSERT_TRUE(waitFor([&] { return !reported.isEmpty(); }));
    EXPECT_TRUE(reported.endsWith("?problem=1021,B"));
    EXPECT_EQ(ask("dealData", {QJsonObject{{"title", "still here"}}}).toInt(), 10);
}

// A web site with one page, which tells what it finds.
class Site : public QTcpServer
{
public:
    Site()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [socket] {
                socket->write("HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nConnection: close\r\n\r\n"
                              "<script>function seen() { return [typeof useCanvasWithQuesID, typeof qt].join() }\n"
                              "function leave(address) { location.href = address }\n"
                              "function show(address) {\n"
                              "  const picture = new Image;\n"
                              "  picture.onload = picture.onerror = () => document.title = 'wide: ' + picture.width;\n"
                              "  picture.src = address;\n"
                              "}</script>");
                socket->disconnectFromHost();
            });
        });
    }

    QString address() const { return QString("http://127.0.0.1:%1/").arg(serverPort()); }
};

TEST_F(WebPageTest, AForeignPageFindsNoFunctions)
{
    const Site site;
    screen->page->loadTemplate("question.html");
    ask("leave", {site.address()});
    ASSERT_TRUE(waitFor([&] { return screen->loads == 2; }));
    EXPECT_EQ(ask("seen", {}).toString(), "undefined,undefined");

    const QString own = folders::temporary() + "/own.jpg";
    ASSERT_TRUE(QImage(40, 30, QImage::Format_RGB32).save(own));
    QString title;
    QObject::connect(screen->page, &WebPage::titleChanged, screen, [&](const QString &now) { title = now; });
    screen->page->call("show", {"picture:" + own});
    EXPECT_TRUE(waitFor([&] { return title.startsWith("wide"); }));
    EXPECT_EQ(title, "wide: 0");

    screen->page->call("open", {site.address()}); // what asks for another window opens in this one
    EXPECT_TRUE(waitFor([&] { return screen->loads == 3; }));

    screen->page->load(site.address()); // on the service's machine, but not its own
    ASSERT_TRUE(waitFor([&] { return screen->loads == 4; }));
    EXPECT_EQ(ask("seen", {}).toString(), "undefined,undefined");
}

TEST_F(WebPageTest, APageOfTheServiceFindsThemUntilItLeavesItsHost)
{
    const Site site;
    const Site other;
    configuration::set("api", site.address());
    screen->page->load(site.address());
    EXPECT_EQ(ask("seen", {}).toString(), "function,object");
    screen->page->call("leave", {site.address() + "next"});
    ASSERT_TRUE(waitFor([&] { return screen->loads == 2; }));
    EXPECT_EQ(ask("seen", {}).toString(), "function,object");
    screen->page->call("leave", {other.address()});
    ASSERT_TRUE(waitFor([&] { return screen->loads == 3; }));
    EXPECT_EQ(ask("seen", {}).toString(), "undefined,undefined");

    configuration::set("questionApi", other.address()); // has a port of its own
    screen->page->load(other.address());
    ASSERT_TRUE(waitFor([&] { return screen->loads == 4; }));
    EXPECT_EQ(ask("seen", {}).toString(), "function,object");
}

TEST_F(WebPageTest, OnlyWebAddressesAreLoaded)
{
    for (const char *address : {"file:///etc/passwd", "javascript:alert(1)", "qrc:/pages/question.html", ""}) {
        screen->succeeded = true;
        screen->page->load(address);
        EXPECT_FALSE(screen->succeeded) << address;
    }
}

TEST_F(WebPageTest, APageThatCrashesCanBeLoadedAgain)
{
    screen->page->loadTemplate("question.html");
    ASSERT_TRUE(waitFor([&] { return screen->loads == 1; }));
    ASSERT_GT(crashPages(), 0);
    ASSERT_TRUE(waitFor([] { return findText("页面无法显示"); }));
    savePicture(*window, "web-page-crashed");
    ASSERT_TRUE(tapText("重新加载"));
    ASSERT_TRUE(waitFor([&] { return screen->loads == 2; }));
    EXPECT_EQ(ask("dealData", {QJsonObject{{"title", "again"}}}).toInt(), 5);
    EXPECT_FALSE(findText("页面无法显示"));
}

TEST_F(WebPageTest, APageThatCannotBeReachedSaysSo)
{
    screen->succeeded = true;
    screen->page->load("http://127.0.0.1:1/");
    ASSERT_TRUE(waitFor([&] { return screen->loads == 1; }));
    EXPECT_FALSE(screen->succeeded);
}

}
