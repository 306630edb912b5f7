#include "app/common/DateTexts.h"
#include "app/common/Moment.h"

#include <gtest/gtest.h>

#include <QLocale>

using namespace dates;

namespace {

const QDateTime now(QDate(2016, 3, 9), QTime(10, 0)); // a Wednesday

QDateTime ago(qint64 seconds) { return now.addSecs(-seconds); }
QString stamp(const QDateTime &date) { return date.toString("yyyy-MM-dd HH:mm:ss"); }

}

TEST(Dates, ShowTheTimeShortlySeenFromNow)
{
    struct Case {
        QDateTime date;
        const char *formattedTime, *minuteDescription, *formattedDateDescription, *timeIntervalDescription;
    };
    const Case cases[] = {
        {ago(-30), "10:00", "上午10:00", "刚刚", "刚刚"},
        {ago(59), "09:59", "上午9:59", "刚刚", "刚刚"},
        {ago(60), "09:59", "上午9:59", "1分钟前", "1分钟前"},
        {ago(3600), "09:00", "上午9:00", "1小时前", "1小时前"},
        {ago(21600), "04:00", "上午4:00", "今天 04:00", "6小时前"},
        {ago(10 * 3600 + 60), "昨天 23:59", "昨天 下午11:59", "昨天 23:59", "10小时前"},
        {ago(3 * 86400), "03-06", "星期日 上午10:00", "03-06", "3天前"},
        {ago(31 * 86400), "02-07", "2016-02-07 上午10:00", "02-07", "2月7日"},
        {ago(800 * 86400), "12-30", "2013-12-30 上午10:00", "12-30", "2年前"},
    };
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    for (const Case &c : cases) {
        SCOPED_TRACE(qPrintable(stamp(c.date)));
        EXPECT_EQ(formattedTime(c.date, now), c.formattedTime);
        EXPECT_EQ(minuteDescription(c.date, now), c.minuteDescription);
        EXPECT_EQ(formattedDateDescription(c.date, now), c.formattedDateDescription);
        EXPECT_EQ(timeIntervalDescription(c.date, now), c.timeIntervalDescription);
    }
}

TEST(Dates, NameThePartOfTheDayOnATwelveHourClock)
{
    QLocale::setDefault(QLocale(QLocale::English, QLocale::UnitedStates));
    const QDateTime evening(now.date(), QTime(23, 0));
    for (auto [hour, label] : {std::pair{0, "凌晨12:05"}, {9, "上午9:05"}, {13, "下午1:05"}, {20, "晚上8:05"}})
        EXPECT_EQ(formattedTime({now.date(), QTime(hour, 5)}, evening), label);
    EXPECT_EQ(formattedTime({now.date(), QTime(13, 5)}, now.addDays(1)), "昨天 下午1:05");
    QLocale::setDefault(QLocale::system());
}

TEST(Dates, CountTheAgeOfADateText)
{
    const qint64 day = 86400;
    for (auto [seconds, label] : {std::pair{45 * qint64(1), "45 秒以前"},
                                  {90, "1 分钟以前"},
                                  {3600, "1小时以前"},
                                  {7200, "2 小时以前"},
                                  {59 * day, "1 月以前"},
                                  {60 * day, "2 月以前"},
                                  {359 * day, "11 月以前"},
                                  {360 * day, "1 年以前"}})
        EXPECT_EQ(stringFromCurrent(stamp(ago(seconds)), now), label);
}

TEST(Dates, ReadWhatTheServiceSends)
{
    EXPECT_EQ(string2Date("2016-03-05"), QDateTime(QDate(2016, 3, 5), QTime(0, 0)));
    EXPECT_EQ(string2Date("2016/03/05 13:07"), QDateTime(QDate(2016, 3, 5), QTime(13, 7)));
    EXPECT_EQ(string2Date("2016-02-29 24:00"), QDateTime(QDate(2016, 3, 1), QTime(0, 0)));
    EXPECT_LT(std::abs(string2Date("2016-03").secsTo(QDateTime::currentDateTime())), 5);

    const QDateTime afternoon(QDate(2016, 3, 5), QTime(13, 30));
    for (const QString &stamp :
         {QString::number(afternoon.toSecsSinceEpoch()), QString::number(afternoon.toMSecsSinceEpoch()),
          QString("2016-03-05T13:30"), afternoon.toUTC().toString(Qt::ISODateWithMs), QString("2016-03-05 13:30:00")})
        EXPECT_EQ(timeStamp(stamp), "2016-03-05 13:30:00") << qPrintable(stamp);
    for (const char *text : {"2016-03-05", "", "TBD"})
        EXPECT_EQ(timeStamp(text), text);

    for (double stamp : {1450000000000.0, 1450000000.0})
        EXPECT_EQ(dateWithTimeIntervalInMilliSecondSince1970(stamp).toSecsSinceEpoch(), 1450000000);
    EXPECT_EQ(dateWithTimeIntervalInMilliSecondSince1970(1.4e11).date().year(), 6406);
}

TEST(Moment, TellsWeeksOfDifferentYearsApart)
{
    EXPECT_TRUE(Moment(now).isSameWeekAsDate(now.addDays(2)));
    EXPECT_FALSE(Moment(now).isSameWeekAsDate(now.addDays(5)));
    EXPECT_FALSE(Moment(now).isSameWeekAsDate(now.addDays(364)));
}

TEST(Moment, CountsOnlyWholeUnitsInEitherDirection)
{
    const Moment moment = now;
    EXPECT_EQ(moment.hoursAfterDate(ago(7199)), 1);
    EXPECT_EQ(moment.hoursBeforeDate(ago(7199)), -1);
    EXPECT_EQ(moment.distanceInDaysToDate(ago(-2 * 86400 + 1)), 1);
    EXPECT_EQ(moment.distanceInDaysToDate(ago(2 * 86400 - 1)), -1);
    EXPECT_EQ(moment.componentsWithOffsetFromDate(QDateTime(QDate(2015, 1, 9), QTime(10, 0, 1))),
              (Moment::Offset{1, 1, 28, 23, 59, 59}));
    EXPECT_EQ(moment.componentsWithOffsetFromDate(now.addMonths(1).addSecs(61)), (Moment::Offset{0, -1, 0, 0, -1, -1}));
    EXPECT_EQ(moment.weekday(), 4);
    EXPECT_EQ(moment.nthWeekday(), 2);
}
