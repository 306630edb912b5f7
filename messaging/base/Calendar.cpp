/*
 * Reckons in months and clock days, where plain seconds would mislead.
 */
#include "messaging/base/Calendar.h"

namespace calendar {

qint64 cp_distanceInDaysToDate(const Date &date, const Date &other)
{
    // Both clock readings are taken as UTC, so noon to noon is one day even if the night lost an
    // hour.
    const auto onTheClock = [](const Date &it) { return Date(it.date(), it.time(), Qt::UTC); };
    return cp_daysBeforeDate(onTheClock(date), onTheClock(other));
}

Offset cp_componentsWithOffsetFromDate(const Date &date, const Date &other)
{
    const int sign = date < other ? -1 : 1;
    int months = (date.date().year() - other.date().year()) * 12 + date.date().month() - other.date().month();
    // A month too many is taken back, towards zero, so that the remaining days get the same sign.
    if (other.addMonths(months).secsTo(date) * sign < 0)
        months -= sign;
    const qint64 days = cp_distanceInDaysToDate(other.addMonths(months), date);
    const qint64 rest = other.addMonths(months).addDays(days).secsTo(date);
    return {months / 12, months % 12, days, rest / hour, rest % hour / minute, rest % minute};
}

bool cp_isSameWeekAsDate(const Date &date, const Date &other)
{
    // Week numbers return every year, hence the limit on the distance.
    return date.date().weekNumber() == other.date().weekNumber() && qAbs(date.secsTo(other)) < week;
}

bool cp_isSameMonthAsDate(const Date &date, const Date &other)
{
    return cp_isSameYearAsDate(date, other) && date.date().month() == other.date().month();
}

bool cp_isSameYearAsDate(const Date &date, const Date &other) { return date.date().year() == other.date().year(); }

}
