/*
 * Words the time of a date as seen from now, in four styles. Each function measures the distance
 * in seconds, in calendar days or in both, picks a wording by it, and fills in numbers or a
 * Chinese date pattern. Days are counted by the calendar, so 23:59 is yesterday at 00:01.
 */
#include "messaging/base/DateUtils.h"

#include "messaging/base/Calendar.h"
#include "platform/base/Texts.h"

#include <QLocale>

namespace {

using calendar::minute, calendar::hour, calendar::day;
constexpr qint64 year = 365 * day;

// The wordings are Chinese whatever the machine speaks, and so are weekdays and the marks for morning and afternoon.
QString written(const QDateTime &date, const QString &pattern)
{
    return QLocale(QLocale::Chinese).toString(date, pattern);
}

QString ago(const char *wording, qint64 count) { return text(wording).arg(count); }

QString timeOfToday(const QDateTime &date)
{
    // A short time format with an "a" in it, as in "h:mm AP", means that the user's locale counts
    // to twelve.
    if (!QLocale().timeFormat(QLocale::ShortFormat).contains('a', Qt::CaseInsensitive))
        return written(date, "HH:mm");
    // Night lasts until 6:59, morning until 11:59, afternoon until 17:59. For 15:05 the pattern
    // gives "03:05" and a mark, and left(5) drops the mark.
    const int hours = date.time().hour();
    const char *part = hours < 12 ? (hours < 7 ? "chirpa.time.night" : "chirpa.time.morning")
                                  : (hours < 18 ? "chirpa.time.afternoon" : "chirpa.time.evening");
    // Only beside such a mark does Qt count the hours to twelve.
    return text(part).arg(written(date, "hh:mm AP").left(5));
}

}

QString cp_formattedTime(const QDateTime &date, const QDateTime &now)
{
    switch (date.daysTo(now)) {
    case 0: return timeOfToday(date);
    case 1: return text("chirpa.time.yesterday") + written(date, "HH:mm");
    default: return written(date, "yyyy-MM-dd");
    }
}

QString cp_timeIntervalDescription(const QDateTime &date, const QDateTime &now)
{
    const qint64 age = date.secsTo(now);
    // Adding half a unit rounds to the nearest: 90 s give (90 + 30) / 60 = 2 minutes. The unit
    // itself is chosen by the unrounded age.
    const auto nearest = [age](qint64 unit) { return (age + unit / 2) / unit; };
    // A date in the future has a negative age and ends here too.
    if (age < minute)
        return text("chirpa.time.justNow");
    if (age < hour)
        return ago("chirpa.time.minutesAgo", nearest(minute));
    if (age < day)
        return ago("chirpa.time.hoursAgo", nearest(hour));
    if (age < 30 * day)
        return ago("chirpa.time.daysAgo", nearest(day));
    // The text for month and day is itself a date pattern, not a finished wording.
    return age < year ? written(date, text("chirpa.time.monthAndDay")) : ago("chirpa.time.yearsAgo", nearest(year));
}

QString cp_minuteDescription(const QDateTime &date, const QDateTime &now)
{
    const QString time = written(date, "APh:mm");
    switch (const qint64 days = date.daysTo(now)) {
    case 0: return time;
    case 1: return text("chirpa.time.yesterday") + " " + time;
    default: return written(date, days < 7 ? "dddd " : "yyyy-MM-dd ") + time;
    }
}

QString cp_formattedDateDescription(const QDateTime &date, const QDateTime &now)
{
    const qint64 age = date.secsTo(now), days = date.daysTo(now);
    if (age < minute)
        return text("chirpa.time.justNow");
    // Age goes before the calendar here: 22:00 seen at 01:00 is three hours ago, not yesterday.
    if (age < 6 * hour)
        return age < hour ? ago("chirpa.time.minutesAgo", age / minute) : ago("chirpa.time.hoursAgo", age / hour);
    if (days > 1)
        return written(date, "yyyy-MM-dd HH:mm");
    return text(days == 0 ? "chirpa.time.today" : "chirpa.time.yesterday") + written(date, " HH:mm");
}
