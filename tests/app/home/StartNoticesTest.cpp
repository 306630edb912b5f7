#include "app/home/StartNotices.h"
#include "app/common/VUDFileHelper.h"

#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QJsonDocument>

namespace {

using startnotices::Mode;

QVariant json(const QByteArray &text) { return QJsonDocument::fromJson(text).toVariant(); }

class StartNoticesTest : public testing::Test
{
protected:
    StartNoticesTest()
    {
        QCoreApplication::setApplicationVersion("1.0.0");
        settings.remove(keys::currentDay);
        settings.remove(keys::currentDayTime);
    }
    ~StartNoticesTest() override { QCoreApplication::setApplicationVersion({}); }

    // The "des" of the notice that a start shows; "" for none.
    QString start(int day, bool mayShow = true) const
    {
        const auto notice = startnotices::next(notices, mayShow, QDate(2016, 5, day));
        return notice ? notice->value("des").toString() : QString();
    }

    UserDefaults &settings = VUDFileHelper::userDefaults();
    QVariantList notices = json(R"([
        {"des": "package", "url": "http://example.org/new.APK"},
        {"des": "closed", "state": "1", "url": "http://example.org/a"},
        {"des": "first", "url": "http://example.org/b", "state": 0},
        {"des": "this version", "url": "http://example.org/c", "version_code": "1.0.0"},
        {"des": "next version", "url": "http://example.org/d", "version_code": "1.1.0", "state": null},
        {"des": "last", "url": "", "version_code": ""}
    ])")
                               .toList();
};

TEST_F(StartNoticesTest, EachStartOfADayShowsTheNextNotice)
{
    for (const char *shown : {"first", "next version", "last", "", ""})
        EXPECT_EQ(start(5), shown);
    EXPECT_EQ(start(6), "first");
    EXPECT_EQ(start(6), "next version");
}

TEST_F(StartNoticesTest, AStartThatMayNotShowOneOnlyTakesNoteOfTheDay)
{
    EXPECT_EQ(start(5, false), "");
    EXPECT_EQ(settings.text(keys::currentDay), "5");
    EXPECT_EQ(start(5), "first");
}

TEST_F(StartNoticesTest, ADayStoredAsANumberIsUnderstood)
{
    settings.set(keys::currentDay, 5);
    settings.set(keys::currentDayTime, 1);
    EXPECT_EQ(start(5), "next version");
}

TEST(NoticeModeTest, FollowsFromWhatIsFilledIn)
{
    struct Case {
        const char *notice;
        Mode mode;
    };
    for (const auto &[notice, mode] : {
             Case{R"({"url": ""})", Mode::Version},
             {R"({"url": "http://a.org", "share_content": {"head_img": "x"}})", Mode::SharedPage},
             {R"({"url": "http://a.org"})", Mode::SharedPage},
             {R"({"url": "http://a.org", "share_content": {"head_img": null}})", Mode::SharedPage},
             {R"({"url": "http://a.org", "share_content": {"head_img": ""}, "version_code": "2.0"})", Mode::Version},
             {R"({"url": "http://a.org", "share_content": {"head_img": ""}, "version_code": ""})", Mode::Page},
         })
        EXPECT_EQ(startnotices::modeOf(json(notice).toMap()), mode) << notice;
}

}
