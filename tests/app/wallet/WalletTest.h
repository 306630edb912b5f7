#pragma once

#include "app/wallet/ZCTradeView.h"
#include "tests/app/account/StudentTest.h"

class WalletTest : public StudentTest
{
protected:
    WalletTest() { configuration::set("speaker", "silence"); }

    /// On the pad of the entry with that title.
    void enter(const QString &title, const QString &digits)
    {
        ASSERT_TRUE(findText(title)) << title.toStdString();
        for (const QChar digit : digits)
            tapText(digit);
        touch({"确定"});
    }

    void enterNew(const QString &digits)
    {
        enter("请输入您要设置的密码", digits);
        enter("请再次输入密码", digits);
    }

    /// In the payment program, whose report to the service is none of the client's requests.
    static void pay()
    {
        touch({"立即支付"});
        ASSERT_TRUE(waitFor([] { return hints::current() != "支付中..."; }));
        settle();
    }

    QString balance()
    {
        QString told;
        api().getmywalletComoleteBlock(
            {&window, [&](const Reply &reply) { told = reply.results("balance").toString(); }});
        settle();
        return told;
    }
};
