#include "messaging/base/DateUtils.h"

#include "messaging/base/Calendar.h"

#include <gtest/gtest.h>

#include <QLocale>
#include <QScopeGuard>

namespace {

QDateTime at(const QString &time) { return QDateTime::fromString(time, "yyyy-MM-dd HH:mm"); }

const QDateTime now = at("2016-07-14 15:00");

}

TEST(DateUtils, LabelATimeAsSeenFromNow)
{
    const auto restore = qScopeGuard([before = QLocale()] { QLocale::setDefault(before); });
    QLocale::setDefault(QLocale::German);
    struct Case {
        const char *date, *inList, *age, *minute, *description;
    };
    for (const auto &[date, inList, age, minute, description] :
         {Case{"2016-07-14 15:30", "15:30", "1分钟内", "下午3:30", "1分钟内"},
          Case{"2016-07-14 14:58", "14:58", "2分钟前", "下午2:58", "2分钟前"},
          Case{"2016-07-14 09:01", "09:01", "6小时前", "上午9:01", "5小时前"},
          Case{"2016-07-14 09:00", "09:00", "6小时前", "上午9:00", "今天 09:00"},
          Case{"2016-07-13 23:40", "昨天23:40", "15小时前", "昨天 下午11:40", "昨天 23:40"},
          Case{"2016-07-11 15:00", "2016-07-11", "3天前", "星期一 下午3:00", "2016-07-11 15:00"},
          Case{"2016-06-01 08:00", "2016-06-01", "6月1日", "2016-06-01 上午8:00", "2016-06-01 08:00"},
          Case{"2014-07-14 08:00", "2014-07-14", "2年前", "2014-07-14 上午8:00", "2014-07-14 08:00"}}) {
        EXPECT_EQ(cp_formattedTime(at(date), now).toStdString(), inList);
        EXPECT_EQ(cp_timeIntervalDescription(at(date), now).toStdString(), age);
        EXPECT_EQ(cp_minuteDescription(at(date), now).toStdString(), minute);
        EXPECT_EQ(cp_formattedDateDescription(at(date), now).toStdString(), description);
    }

    QLocale::setDefault({QLocale::English, QLocale::UnitedStates});
    EXPECT_EQ(cp_formattedTime(at("2016-07-14 05:30"), now), "凌晨05:30");
    EXPECT_EQ(cp_formattedTime(at("2016-07-14 13:15"), now), "下午01:15");
}

TEST(Calendar, ReckonsWithDates)
{
    using namespace calendar;
    const QDateTime july = at("2016-07-14 15:00"), june = at("2015-06-20 16:30");
    EXPECT_EQ(cp_dateWithTimeIntervalInMilliSecondSince1970(july.toSecsSinceEpoch()), july);
    EXPECT_EQ(cp_dateWithTimeIntervalInMilliSecondSince1970(july.toMSecsSinceEpoch()), july);
    EXPECT_EQ(cp_componentsWithOffsetFromDate(july, june), (Offset{1, 0, 23, 22, 30, 0}));
    EXPECT_EQ(cp_componentsWithOffsetFromDate(june, july), (Offset{-1, 0, -23, -22, -30, 0}));
    EXPECT_EQ(cp_distanceInDaysToDate(june, july), 389);
    EXPECT_EQ(cp_hoursAfterDate(cp_dateBySubtractingMinutes(july, 119), july), -1);
    EXPECT_TRUE(cp_isSameWeekAsDate(july, at("2016-07-11 00:00")));
    EXPECT_FALSE(cp_isSameWeekAsDate(july, at("2015-07-09 15:00")));
    EXPECT_EQ(std::pair(weekday(july), nthWeekday(july)), std::pair(5, 2));
}
