#include "app/common/RegularHelp.h"
#include "app/common/VUDHardware.h"
#include "app/common/XGHelper.h"

#include <gtest/gtest.h>

TEST(RegularHelp, AcceptsWhatTheServiceAccepts)
{
    struct Case {
        bool (*check)(const QString &);
        QStringList good, bad;
    };
    const Case cases[] = {
        {RegularHelp::validateUserPhone,
         {"13800138000", "16600138000", "17800138000", "19900138000"},
         {"", "12800138000", "1380013800", "138001380000", "1|800138000", "13800138000\n"}},
        {RegularHelp::validateUserEmail, {"a@b.cn", "写给 李明@学校.cn 的信"}, {"a@b", "a.cn", ""}},
        {RegularHelp::validatePositiveNumber, {"0", "0.5", "12.34", "100"}, {"012", "1.234", "-1", ".5", ""}},
        {RegularHelp::validateMoney, {".5", "12", "12.5"}, {"12.", "1.2.3", ""}},
        {RegularHelp::validateUserAge, {"7", "99"}, {"100", ""}},
        {RegularHelp::isChinese, {"李明"}, {"李ming", "李 明", ""}},
        {XGHelper::isValidEmail, {"a.b+c@d-e.com"}, {"to a@b.com", "a@b.x"}},
    };
    for (const Case &c : cases) {
        for (const QString &text : c.good)
            EXPECT_TRUE(c.check(text)) << &c - cases << qPrintable(text);
        for (const QString &text : c.bad)
            EXPECT_FALSE(c.check(text)) << &c - cases << qPrintable(text);
    }
}

TEST(RegularHelp, KnowsWhoIsMeantHoweverItIsWritten)
{
    struct Case {
        QString account;
        QStringList written;
    };
    const Case cases[] = {
        {"13800138000",
         {"13800138000", "138 0013 8000", "138-0013-8000\n", "+86 13800138000", "0086-138-0013-8000", "86-13800138000",
          "（+86）13800138000", "１３８００１３８０００", "\u202d138\u00a00013\u00a08000\u202c"}},
        {"li.ming@tovani.example",
         {"li.ming@tovani.example", " li.ming@tovani.example\u00a0", "\ufeffli.ming@tovani.example\u200b,",
          "李明 <li.ming@tovani.example>", "mailto:li.ming@tovani.example",
          "ｌｉ．ｍｉｎｇ＠ｔｏｖａｎｉ．ｅｘａｍｐｌｅ"}},
    };
    for (const auto &[account, written] : cases)
        for (const QString &text : written)
            EXPECT_EQ(RegularHelp::accountOf(text), account) << qPrintable(text);
    for (const QString other :
         {"", "Li Lei", "小明@三班 李", "138 0013", "１班 李明", "138 0013 8000 2345", "12345678901",
          "李明 138 0013 8000", "1380013800013900139000", "a@tovani.exampleb@tovani.example", "+1 (650) 555-1234"})
        EXPECT_EQ(RegularHelp::accountOf(" " + other + "\u3000"), other) << qPrintable(other);
    const QString pastedByMistake(1'000'000, 'a'); // took minutes
    EXPECT_EQ(RegularHelp::accountOf(pastedByMistake), pastedByMistake);
    for (const QString code : {"482913", " 482 913\n", "482-913", "４８２９１３"})
        EXPECT_EQ(RegularHelp::codeOf(code), "482913") << qPrintable(code);
    for (const QString amount : {"1000.50", "￥1,000.50", "¥ 1，000.50 元\n", "１０００．５０", "1000。50"})
        EXPECT_EQ(RegularHelp::amountOf(amount), "1000.50") << qPrintable(amount);
    EXPECT_EQ(RegularHelp::amountOf("1,00"), "1,00") << "who knows what is meant";
}

TEST(XGHelper, RestoresThePicturesOfAnAnswer)
{
    EXPECT_EQ(XGHelper::replacePCSubmit("<i-m-g s-r-c='a'><i-m-g s-r-c='b'>"), "<img src='a'><img src='b'>");
    EXPECT_EQ(XGHelper::replacePCSubmit(QVariant::fromValue(nullptr)), "");
}

TEST(XGHelper, ReadsWhatATeacherWroteOnAComputer)
{
    for (const auto &[written, text] : {std::pair("<p>因为&nbsp;a&lt;b</p><p><b>所以</b>c</p>", "因为 a<b\n所以c"),
                                        {"第一步<BR>第二步", "第一步\n第二步"},
                                        {"a<b，b&gt;c\n对", "a<b，b>c\n对"},
                                        {"a < b & c\n  对", "a < b & c\n  对"}})
        EXPECT_EQ(XGHelper::plainText(written), text);
}

TEST(XGHelper, SplitsAnAddressIntoItsParameters)
{
    using Parameters = QMap<QString, QString>;
    EXPECT_EQ(XGHelper::parseQueryString("http://a.cn/b?name=%E6%9D%8E&x=1&x=2&bare&bad=%"),
              (Parameters{{"url", "http://a.cn/b"}, {"name", "李"}, {"x", "2"}, {"bare", ""}, {"bad", "%"}}));
    EXPECT_EQ(XGHelper::parseQueryString("http://a.cn/b"), Parameters{});
}

TEST(XGHelper, RewritesDates)
{
    EXPECT_EQ(XGHelper::dateFormatter("2016/03/05 13:07:00"), "2016-03-05");
    EXPECT_EQ(XGHelper::dateFormatter("5.3.2016", "d.M.yyyy", "MM-dd"), "03-05");
    EXPECT_EQ(XGHelper::dateFormatter("gestern"), "(null)");
    EXPECT_EQ(XGHelper::setTimeInt(1457150400, "yyyy-MM-dd HH:mm", "Asia/Shanghai"), "2016-03-05 12:00");
    EXPECT_EQ(XGHelper::setTimeInt(1457150400.7), "1457150400");
    EXPECT_EQ(XGHelper::setTimeInt(0, "yyyy"), QDate::currentDate().toString("yyyy"));
}

TEST(VUDHardware, KnowsAModelBeforeItsFamily)
{
    struct Case {
        const char *identifier;
        int type;
        const char *name;
    };
    for (auto [identifier, type, name] : {Case{"iPhone7,1", 19, "iPhone 6 Plus"},
                                          {"iPhone7,11", 28, "Unknown iPhone"},
                                          {"iPad2,5", 7, "iPad Mini 1G"},
                                          {"x86_64", 27, "Simulator"},
                                          {"Watch1,1", 0, "Unknow"}}) {
        EXPECT_EQ(VUDHardware::platformType(identifier), type) << identifier;
        EXPECT_EQ(VUDHardware::platformString(identifier), name) << identifier;
    }
}
