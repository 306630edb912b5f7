/*
 * Adds calendar questions and simple arithmetic to QDateTime without adding any state, so a value
 * passes between both types without loss. The questions about today or this week compare with the
 * clock, which is read anew at each call. Shifts by days or hours run down to minutes and then to
 * seconds, and distances are built up the other way, from seconds to days. Only
 * distanceInDaysToDate() and componentsWithOffsetFromDate() step through the calendar instead.
 */
#pragma once

#include <QDateTime>

/// A date and time with the questions that lists ask of one: Moment(date).isYesterday(). In its arithmetic a day is
/// always 86,400 seconds, and a distance is cut to whole units. Weeks begin on Monday.
class Moment : public QDateTime
{
public:
    // Left implicit on purpose of use: the methods below return what QDateTime gives them, such as
    // addSecs(), as a Moment.
    Moment(const QDateTime &date) : QDateTime(date) {}

    static Moment now() { return currentDateTime(); }
    static Moment dateTomorrow() { return dateWithDaysFromNow(1); }
    static Moment dateYesterday() { return dateWithDaysBeforeNow(1); }
    static Moment dateWithDaysFromNow(qint64 days) { return now().dateByAddingDays(days); }
    static Moment dateWithDaysBeforeNow(qint64 days) { return now().dateBySubtractingDays(days); }
    static Moment dateWithHoursFromNow(qint64 hours) { return now().dateByAddingHours(hours); }
    static Moment dateWithHoursBeforeNow(qint64 hours) { return now().dateBySubtractingHours(hours); }
    static Moment dateWithMinutesFromNow(qint64 minutes) { return now().dateByAddingMinutes(minutes); }
    static Moment dateWithMinutesBeforeNow(qint64 minutes) { return now().dateBySubtractingMinutes(minutes); }

    // Each date is read in its own time zone, so one instant held in UTC and in local time can
    // differ here.
    bool isEqualToDateIgnoringTime(const Moment &other) const { return date() == other.date(); }
    bool isSameWeekAsDate(const Moment &other) const
    {
        // Week numbers come back every year, so the distance must be under 7 days as well. The
        // year is not compared, because a week may span two: 30 December 2024 and 2 January 2025
        // are both in week 1.
        return week() == other.week() && qAbs(daysAfterDate(other)) < 7;
    }
    // The month alone would match March of any year.
    bool isSameMonthAsDate(const Moment &other) const { return month() == other.month() && isSameYearAsDate(other); }
    bool isSameYearAsDate(const Moment &other) const { return year() == other.year(); }
    // Compares instants, whatever zone each side is held in.
    bool isEarlierThanDate(const Moment &other) const { return *this < other; }
    bool isLaterThanDate(const Moment &other) const { return *this > other; }

    bool isToday() const { return isEqualToDateIgnoringTime(now()); }
    bool isTomorrow() const { return isEqualToDateIgnoringTime(dateTomorrow()); }
    bool isYesterday() const { return isEqualToDateIgnoringTime(dateYesterday()); }
    bool isThisWeek() const { return isSameWeekAsDate(now()); }
    // Seven days on lies in the next week from whichever weekday one starts.
    bool isNextWeek() const { return isSameWeekAsDate(dateWithDaysFromNow(7)); }
    bool isLastWeek() const { return isSameWeekAsDate(dateWithDaysBeforeNow(7)); }
    bool isThisMonth() const { return isSameMonthAsDate(now()); }
    bool isThisYear() const { return isSameYearAsDate(now()); }
    bool isNextYear() const { return year() == now().year() + 1; }
    bool isLastYear() const { return year() == now().year() - 1; }
    // A moment equal to the clock's is neither in the future nor in the past.
    bool isInFuture() const { return isLaterThanDate(now()); }
    bool isInPast() const { return isEarlierThanDate(now()); }
    // Qt counts from Monday as 1, so Saturday and Sunday are 6 and 7.
    bool isTypicallyWeekend() const { return date().dayOfWeek() >= Qt::Saturday; }
    bool isTypicallyWorkday() const { return !isTypicallyWeekend(); }

    // Two days become 48 hours, 2880 minutes and 172,800 seconds. Across a change of the clocks
    // the time of day therefore shifts.
    Moment dateByAddingDays(qint64 days) const { return dateByAddingHours(24 * days); }
    Moment dateByAddingHours(qint64 hours) const { return dateByAddingMinutes(60 * hours); }
    Moment dateByAddingMinutes(qint64 minutes) const { return addSecs(60 * minutes); }
    Moment dateBySubtractingDays(qint64 days) const { return dateByAddingDays(-days); }
    Moment dateBySubtractingHours(qint64 hours) const { return dateByAddingHours(-hours); }
    Moment dateBySubtractingMinutes(qint64 minutes) const { return dateByAddingMinutes(-minutes); }
    // The first moment that the day has, which is not 00:00 where the clocks skip midnight.
    Moment dateAtStartOfDay() const { return date().startOfDay(); }

    // Cut towards zero on both sides: 47 hours after is 1 day, and 47 hours before is -1, not -2.
    qint64 daysAfterDate(const Moment &other) const { return hoursAfterDate(other) / 24; }
    qint64 hoursAfterDate(const Moment &other) const { return minutesAfterDate(other) / 60; }
    qint64 minutesAfterDate(const Moment &other) const { return other.secsTo(*this) / 60; }
    qint64 daysBeforeDate(const Moment &other) const { return -daysAfterDate(other); }
    qint64 hoursBeforeDate(const Moment &other) const { return -hoursAfterDate(other); }
    qint64 minutesBeforeDate(const Moment &other) const { return -minutesAfterDate(other); }

    /// Whole days as the calendar counts them: also one on which the clocks change is a day.
    qint64 distanceInDaysToDate(const Moment &other) const;

    /// How long after the other this is, in the largest units that fit; each is negative when it is before.
    struct Offset {
        // The result is filled in by position, so the order of these fields must stay.
        qint64 year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
        bool operator==(const Offset &) const = default;
    };
    // Whole months are taken first, then days, then the seconds that are left. From 31 January
    // 2024 10:00 to 1 March 09:00, two months would overshoot, so one is taken, to 29 February
    // 10:00; a day more would overshoot too, which leaves 23 hours.
    Offset componentsWithOffsetFromDate(const Moment &other) const;

    int year() const { return date().year(); }
    int month() const { return date().month(); }
    int day() const { return date().day(); }
    int hour() const { return time().hour(); }
    int minute() const { return time().minute(); }
    int seconds() const { return time().second(); }
    // The ISO week, so the first days of January can belong to the last week of the year before.
    int week() const { return date().weekNumber(); }
    // Qt's Sunday is 7, which the remainder turns into 0 and the sum into 1; Saturday becomes 7.
    int weekday() const { return date().dayOfWeek() % 7 + 1; } ///< 1 is Sunday
    // Days 1 to 7 give 1, and days 8 to 14 give 2.
    int nthWeekday() const { return (day() + 6) / 7; }         ///< 2 for the month's second Wednesday
    // Half an hour on, the hour is the rounded one: 14:29 gives 14, 14:30 gives 15, and 23:40
    // gives 0.
    static int nearestHour() { return dateWithMinutesFromNow(30).hour(); }

    double timeIntervalSince1970InMilliSecond() const { return double(toMSecsSinceEpoch()); }
};
