/*
 * Wraps QDateTime in small functions that answer with a shifted date, a count of whole units, or
 * yes and no. Shifts add seconds and differences divide them; the subtracting and before forms
 * reuse the adding and after forms with the sign or the arguments turned round. Questions about a
 * day, month or year compare parts of the date instead. Whatever concerns the present calls now()
 * afresh, so two calls around midnight may disagree.
 */
#pragma once

#include <QDateTime>

/// Reckoning with dates, in the machine's time zone. The parts of a date are those of QDate and QTime.
namespace calendar {

using Date = QDateTime;
// All in seconds, the unit of addSecs and secsTo; qint64 keeps a product with a large count from
// overflowing an int.
inline constexpr qint64 minute = 60, hour = 60 * minute, day = 24 * hour, week = 7 * day;

inline Date now() { return Date::currentDateTime(); }

inline qint64 cp_timeIntervalSince1970InMilliSecond(const Date &date = now()) { return date.toMSecsSinceEpoch(); }

/// Understands seconds too.
inline Date cp_dateWithTimeIntervalInMilliSecondSince1970(double stamp)
{
    // Up to 1.4e11 the stamp counts as seconds: 1700000000 and 1700000000000 give the same date.
    // Milliseconds from before June 1974 are therefore taken for seconds. The product is formed
    // before the cut, so 1.5 seconds become 1500 milliseconds.
    return Date::fromMSecsSinceEpoch(qint64(stamp > 1.4e11 ? stamp : stamp * 1000));
}

/// A day has 24 hours here, also one on which the clocks are changed.
inline Date cp_dateByAddingDays(const Date &date, qint64 n) { return date.addSecs(n * day); }
inline Date cp_dateByAddingHours(const Date &date, qint64 n) { return date.addSecs(n * hour); }
inline Date cp_dateByAddingMinutes(const Date &date, qint64 n) { return date.addSecs(n * minute); }
inline Date cp_dateBySubtractingDays(const Date &date, qint64 n) { return cp_dateByAddingDays(date, -n); }
inline Date cp_dateBySubtractingHours(const Date &date, qint64 n) { return cp_dateByAddingHours(date, -n); }
inline Date cp_dateBySubtractingMinutes(const Date &date, qint64 n) { return cp_dateByAddingMinutes(date, -n); }
// Asks QDate instead of setting 0:00, since a day on which the clocks skip midnight begins later.
inline Date cp_dateAtStartOfDay(const Date &date) { return date.date().startOfDay(); }

inline Date cp_dateWithDaysFromNow(qint64 n) { return cp_dateByAddingDays(now(), n); }
inline Date cp_dateWithHoursFromNow(qint64 n) { return cp_dateByAddingHours(now(), n); }
inline Date cp_dateWithMinutesFromNow(qint64 n) { return cp_dateByAddingMinutes(now(), n); }
inline Date cp_dateWithDaysBeforeNow(qint64 n) { return cp_dateWithDaysFromNow(-n); }
inline Date cp_dateWithHoursBeforeNow(qint64 n) { return cp_dateWithHoursFromNow(-n); }
inline Date cp_dateWithMinutesBeforeNow(qint64 n) { return cp_dateWithMinutesFromNow(-n); }
inline Date cp_dateTomorrow() { return cp_dateWithDaysFromNow(1); }
inline Date cp_dateYesterday() { return cp_dateWithDaysBeforeNow(1); }

/// Whole units, cut off towards zero.
inline qint64 cp_daysAfterDate(const Date &date, const Date &other) { return other.secsTo(date) / day; }
// 90 minutes after give 1, 90 minutes before give -1, and less than an hour either way gives 0.
inline qint64 cp_hoursAfterDate(const Date &date, const Date &other) { return other.secsTo(date) / hour; }
inline qint64 cp_minutesAfterDate(const Date &date, const Date &other) { return other.secsTo(date) / minute; }
inline qint64 cp_daysBeforeDate(const Date &date, const Date &other) { return cp_daysAfterDate(other, date); }
inline qint64 cp_hoursBeforeDate(const Date &date, const Date &other) { return cp_hoursAfterDate(other, date); }
inline qint64 cp_minutesBeforeDate(const Date &date, const Date &other) { return cp_minutesAfterDate(other, date); }

/// Whole days as the clocks show them.
qint64 cp_distanceInDaysToDate(const Date &date, const Date &other);

/// How far the date lies after the other; all negative when it lies before.
struct Offset {
    // The order matters, as cp_componentsWithOffsetFromDate fills the fields by position. Months
    // stay within 11 either way, minutes and seconds within 59.
    qint64 years = 0, months = 0, days = 0, hours = 0, minutes = 0, seconds = 0;
    bool operator==(const Offset &) const = default;
};
// Months are counted from the other date, so swapping the two does more than turn the signs: from
// 15 January to 10 March 2023 it is 1 month and 23 days, the way back is -1 month and -26 days.
Offset cp_componentsWithOffsetFromDate(const Date &date, const Date &other);

inline bool cp_isEarlierThanDate(const Date &date, const Date &other) { return date < other; }
inline bool cp_isLaterThanDate(const Date &date, const Date &other) { return date > other; }
inline bool cp_isInPast(const Date &date) { return date < now(); }
inline bool cp_isInFuture(const Date &date) { return date > now(); }

inline bool cp_isEqualToDateIgnoringTime(const Date &date, const Date &other) { return date.date() == other.date(); }
inline bool cp_isToday(const Date &date) { return date.daysTo(now()) == 0; }
// Counted from the date to now, hence -1 for a day that is still to come.
inline bool cp_isTomorrow(const Date &date) { return date.daysTo(now()) == -1; }
// daysTo counts changes of the date, not spans of 24 hours: at 00:01, a date two minutes ago is
// already yesterday.
inline bool cp_isYesterday(const Date &date) { return date.daysTo(now()) == 1; }

bool cp_isSameWeekAsDate(const Date &date, const Date &other);
inline bool cp_isThisWeek(const Date &date) { return cp_isSameWeekAsDate(date, now()); }
inline bool cp_isNextWeek(const Date &date) { return cp_isSameWeekAsDate(date, now().addSecs(week)); }
inline bool cp_isLastWeek(const Date &date) { return cp_isSameWeekAsDate(date, now().addSecs(-week)); }

bool cp_isSameMonthAsDate(const Date &date, const Date &other);
inline bool cp_isThisMonth(const Date &date) { return cp_isSameMonthAsDate(date, now()); }

bool cp_isSameYearAsDate(const Date &date, const Date &other);
inline bool cp_isThisYear(const Date &date) { return cp_isSameYearAsDate(date, now()); }
inline bool cp_isNextYear(const Date &date) { return cp_isSameYearAsDate(date, now().addYears(1)); }
inline bool cp_isLastYear(const Date &date) { return cp_isSameYearAsDate(date, now().addYears(-1)); }

// Qt numbers Monday 1 to Sunday 7, so Saturday and Sunday are the two that pass, whatever the
// locale says.
inline bool cp_isTypicallyWeekend(const Date &date) { return date.date().dayOfWeek() >= Qt::Saturday; }
inline bool cp_isTypicallyWorkday(const Date &date) { return !cp_isTypicallyWeekend(date); }

/// From 1, Sunday, to 7; and the how-manieth of its kind in the month it is.
inline int weekday(const Date &date) { return date.date().dayOfWeek() % 7 + 1; }
// Days 1 to 7 are the first of their kind; the 8th gives (8 + 6) / 7 = 2.
inline int nthWeekday(const Date &date) { return (date.date().day() + 6) / 7; }

// Half an hour is added and the minutes are dropped: 14:29 gives 14, 14:30 gives 15, and 23:45
// gives 0.
inline int nearestHour() { return now().addSecs(hour / 2).time().hour(); }

}
