#include "platform/base/Configuration.h"
#include "platform/device/Notification.h"
#include "platform/device/Payments.h"
#include "platform/device/Sharing.h"
#include "platform/ui/screens/NavigationBar.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>

namespace {

// Answers every request alike and keeps what was asked for.
class Cashier : public QTcpServer
{
public:
    explicit Cashier(const QByteArray &answer)
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [=, this] {
            QTcpSocket *client = nextPendingConnection();
            connect(client, &QTcpSocket::readyRead, this, [=, this] {
                asked = client->readAll().split(' ').value(1);
                client->write("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: "
                              + QByteArray::number(answer.size()) + "\r\n\r\n" + answer);
                client->disconnectFromHost();
            });
        });
    }

    QString address() const { return QString("http://127.0.0.1:%1/pay/7").arg(serverPort()); }

    QByteArray asked;
};

TEST(Payments, CountAsPaidWhenTheServiceKnows)
{
    auto window = showScreen(new ViewController);
    struct Case {
        const char *button;
        const char *service;
        int errCode;
        const char *resultStatus;
    };
    for (const auto &[button, service, errCode, resultStatus] : {Case{"立即支付", R"({"err_no": 0})", 0, "9000"},
                                                                 {"立即支付", R"({"err_no": 1000})", -1, "4000"},
                                                                 {"立即支付", R"({"err_no": "0"})", 0, "9000"},
                                                                 {"立即支付", R"({"err_no": null})", -2, "6004"},
                                                                 {"立即支付", "<html>", -2, "6004"},
                                                                 {"模拟支付失败", "", -1, "4000"},
                                                                 {"取消", "", -2, "6001"}}) {
        Cashier cashier(service);
        std::optional<int> weChat;
        payments::payWithWeChat({{"subject", "余额充值"}, {"total_fee", "20.00"}, {"notify_url", cashier.address()}},
                                window.get(), [&](int code) { weChat = code; });
        ASSERT_TRUE(findText("￥20.00"));
        ASSERT_TRUE(tapText(button));
        ASSERT_TRUE(waitFor([&] { return weChat.has_value(); }));
        EXPECT_EQ(weChat, errCode) << button << service;
        EXPECT_EQ(cashier.asked, QString(button) == "立即支付" ? "/pay/7" : "");

        std::optional<QVariantMap> alipay;
        payments::payWithAlipay("subject=\"微课\"&total_fee=\"6.00\"&notify_url=\"" + cashier.address() + "\"",
                                window.get(), [&](const QVariantMap &answer) { alipay = answer; });
        ASSERT_TRUE(findText("￥6.00"));
        ASSERT_TRUE(tapText(button));
        ASSERT_TRUE(waitFor([&] { return alipay.has_value(); }));
        EXPECT_EQ((*alipay)["resultStatus"], resultStatus);
        EXPECT_EQ((*alipay)["result"].toString().endsWith("&success=\"true\""), errCode == 0);
    }
}

TEST(Payments, GoToNoStrangeAddress)
{
    auto window = showScreen(new ViewController);
    int code = 1;
    payments::payWithWeChat({{"notify_url", "file:///etc/passwd"}}, window.get(), [&](int answer) { code = answer; });
    ASSERT_TRUE(tapText("立即支付"));
    EXPECT_EQ(code, -1);
}

TEST(Sharing, CopiesWhatIsShared)
{
    auto window = showScreen(new ViewController);
    sharing::share({sharing::App::WeChat, "微信好友"},
                   {.title = "一起学习", .text = "来吧", .address = "https://tovani.example/i?uid=7"}, window.get());
    ASSERT_TRUE(tapText("复制内容和链接"));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "一起学习\n来吧\nhttps://tovani.example/i?uid=7");

    sharing::share({sharing::App::QQ, "QQ空间"}, {.title = "一起学习", .address = "javascript:alert(1)"}, window.get());
    EXPECT_TRUE(findText(configuration::text("qqSharePage")));
}

TEST(Notification, OneCardTellsOfAll)
{
    auto window = showScreen(new ViewController);
    QStringList opened;
    const auto show = [&](const QString &text, const NotificationOptions &options = {}) {
        return showNotification(
            text, [&opened, text] { opened << text; }, options);
    };
    show("您有新的作业");
    // Asked all at once, the bus may answer the first last.
    ASSERT_TRUE(waitFor([] { return findText("您有新的作业"); }));
    QObject *call = show("陈一鸣 邀请你通话", {.isUrgent = true});
    show("第一条", {.about = "周子墨"});
    show("第二条", {.about = "周子墨"});
    ASSERT_TRUE(waitFor([] { return findText("还有 2 条通知"); }));
    EXPECT_TRUE(findText("陈一鸣 邀请你通话")) << "nothing covers a call";
    delete call;
    EXPECT_FALSE(findText("您有新的作业") || findText("第一条"));
    EXPECT_GE(findText("第二条")->parentWidget()->y(), NavigationBar::barHeight) << "the bar can be tapped";
    savePicture(*window, "notices");

    QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {100, NavigationBar::barHeight + 30});
    EXPECT_EQ(opened, QStringList()) << "it was meant for what had just been there";
    EXPECT_TRUE(tapText("第二条"));
    ASSERT_TRUE(waitFor([] { return findText("您有新的作业"); }));
    EXPECT_FALSE(findText("第二条"));
    EXPECT_TRUE(waitFor([] { return !findText("您有新的作业"); })) << "it leaves once it has been read";
    EXPECT_EQ(opened, QStringList{"第二条"});
}

TEST(DevicePictures, AtEverySize)
{
    for (const QSize size : {QSize(320, 568), QSize(375, 667), QSize(414, 896)}) {
        auto window = showScreen(new ViewController, size);
        const auto save = [&](const QString &name) {
            savePicture(*window, QString("device-%1-%2").arg(name).arg(size.width()));
        };
        showNotification("您的作业被老师批改了，请注意查看", [] {});
        sharing::share({sharing::App::WeChat, "微信好友"},
                       {.title = "和我一起用 Tovani 学习吧",
                        .text = "作业、练习、名师答疑都在这里，快来和我组队！",
                        .address = "https://www.tovani.example/invite.html?uid=10001&mobile=138****0001"},
                       window.get());
        save("share");
        ASSERT_TRUE(tapText("取消"));
        payments::payWithWeChat({{"subject", "余额充值"}, {"total_fee", "20.00"}}, window.get(), [](int) {});
        save("payment");
    }
}

}
