/*
 * Words dates for lists, either by their age in seconds or by the calendar days between them and
 * now. The wording functions try the nearest range first, except stringFromCurrent(), which tries
 * the largest unit first. Patterns are filled in by a Chinese locale, and only the choice between
 * a 12 and a 24 hour clock follows the machine. Stamps and date texts are turned into a QDateTime
 * by the functions at the end.
 */
#include "app/common/DateTexts.h"

#include "app/common/TextForm.h"
#include "platform/base/Texts.h"

#include <QLocale>

#include <algorithm>

namespace dates {
namespace {

// In seconds. A year has 365 days here, but 360 in stringFromCurrent().
constexpr qint64 minute = 60, hour = 60 * minute, day = 24 * hour, year = 365 * day;

// Wordings are Chinese whatever the machine speaks, and so are its weekdays and its marks for morning and afternoon.
QString formatted(const QDateTime &date, const QString &pattern)
{
    return QLocale(QLocale::Chinese, QLocale::China).toString(date, pattern);
}

// Qt writes the mark for morning and afternoon as "AP" or "a" in a pattern, so an "a" in the
// machine's short time means twelve hours.
bool isTwelveHourClock() { return QLocale().timeFormat(QLocale::ShortFormat).contains('a', Qt::CaseInsensitive); }

// "下午1:05", with the words for night and evening that the marks of a locale don't have.
QString twelveHourTime(const QDateTime &date)
{
    static const std::pair<int, QString> parts[] = {
        {7, text("NSDateCategory.text9")},
        {12, text("NSDateCategory.text10")},
        {18, text("NSDateCategory.text11")},
        {24, text("NSDateCategory.text12")},
    };
    // The first bound above the hour wins: 13 is not below 7 or 12 but below 18, so the third
    // wording is taken. The last bound, 24, takes in every hour that is left.
    const auto part = std::ranges::find_if(parts, [&](auto &part) { return date.time().hour() < part.first; });
    // Only with AP in the pattern does "h" count to twelve. The mark is then cut off at the space,
    // and 13:05 leaves "1:05".
    return part->second.arg(formatted(date, "h:mm AP").section(' ', 0, 0));
}

}

QString formattedTime(const QDateTime &date, const QDateTime &now)
{
    const bool twelveHours = isTwelveHourClock();
    // Calendar days count, not hours: 23:59 seen at 00:01 is yesterday. A date after today gives a
    // negative number and is shown as month and day.
    switch (date.date().daysTo(now.date())) {
    case 0: return twelveHours ? twelveHourTime(date) : formatted(date, "HH:mm");
    case 1: return formatted(date, text(twelveHours ? "NSDateCategory.text13" : "NSDateCategory.text8"));
    default: return formatted(date, "MM-dd");
    }
}

QString formattedTimeFromTimeInterval(qint64 stamp)
{
    return formattedTime(dateWithTimeIntervalInMilliSecondSince1970(double(stamp)));
}

QString timeIntervalDescription(const QDateTime &date, const QDateTime &now)
{
    const qint64 age = date.secsTo(now);
    // A date in the future has a negative age and is worded like one from this minute.
    if (age < minute)
        return text("NSDateCategory.text1");
    if (age < hour)
        return text("NSDateCategory.text2").arg(age / minute);
    if (age < day)
        return text("NSDateCategory.text3").arg(age / hour);
    if (age < 30 * day)
        return text("NSDateCategory.text4").arg(age / day);
    // From 30 days up to a year the text is itself a date pattern, not a wording with a number.
    if (age < year)
        return formatted(date, text("NSDateCategory.text5"));
    return text("NSDateCategory.text6").arg(age / year);
}

QString minuteDescription(const QDateTime &date, const QDateTime &now)
{
    const qint64 days = date.date().daysTo(now.date());
    const QString time = formatted(date, "APh:mm");
    if (days == 0)
        return time;
    if (days == 1)
        return text("NSDateCategory.text7").arg(time);
    // Within the week the weekday is enough; from the seventh day on it would be ambiguous.
    return formatted(date, days < 7 ? "dddd " : "yyyy-MM-dd ") + time;
}

QString formattedDateDescription(const QDateTime &date, const QDateTime &now)
{
    const qint64 age = date.secsTo(now);
    // This goes by age alone, so 23:00 seen at 01:00 is two hours old and not yet yesterday's.
    if (age < 6 * hour)
        return timeIntervalDescription(date, now);
    const QString time = formatted(date, "HH:mm");
    switch (date.date().daysTo(now.date())) {
    case 0: return text("NSDateCategory.text14").arg(time);
    case 1: return text("NSDateCategory.text7").arg(time);
    default: return formatted(date, "MM-dd");
    }
}

QString stringFromCurrent(const QString &date, const QDateTime &now)
{
    struct Unit {
        qint64 seconds;
        const char *one, *many;
    };
    static constexpr Unit units[] = {
        {360 * day, "1 年以前", "%1 年以前"}, {30 * day, "1 月以前", "%1 月以前"},   {day, "1 天以前", "%1 天以前"},
        {hour, "1小时以前", "%1 小时以前"},   {minute, "1 分钟以前", "%1 分钟以前"},
    };
    const qint64 age = string2Date(date).secsTo(now);
    // The first unit that fits at least once is used, and the rest is dropped: 90 minutes are one
    // hour, and 400 days are one year. One has its own wording.
    for (const Unit &unit : units)
        if (const qint64 count = age / unit.seconds; count >= 1)
            return count == 1 ? QString(unit.one) : QString(unit.many).arg(count);
    return QString("%1 秒以前").arg(age);
}

QDateTime string2Date(const QString &text)
{
    const auto number = [&](int from, int length = 2) { return int(integerForm(text.mid(from, length))); };
    // A field that is too large runs over into the next: "24:00" is the end of the day.
    const QDate date = QDate(number(0, 4), 1, 1).addMonths(number(5) - 1).addDays(number(8) - 1);
    // A text without a full date counts as the present moment.
    if (text.size() < 10 || !date.isValid())
        return QDateTime::currentDateTime();
    const qint64 time = number(11) * hour + number(14) * minute + number(17);
    // QTime wraps at midnight, so whole days must go into the date: "25:30:00" is 91,800 seconds,
    // which makes one day and 01:30.
    return {date.addDays(time / day), QTime(0, 0).addSecs(int(time))};
}

QString timeStamp(const QString &given)
{
    bool isNumber = false;
    const double stamp = given.toDouble(&isNumber);
    // A text that is neither a number nor has the T of an ISO date is taken to be readable
    // already.
    if (!isNumber && !given.contains('T'))
        return given;
    const QDateTime date =
        isNumber ? dateWithTimeIntervalInMilliSecondSince1970(stamp) : QDateTime::fromString(given, Qt::ISODate);
    // A time with a zone is moved to the machine's own: 04:30 UTC reads 12:30 at UTC+8. What can't
    // be parsed comes back unchanged.
    return date.isValid() ? date.toLocalTime().toString("yyyy-MM-dd HH:mm:ss") : given;
}

QDateTime dateWithTimeIntervalInMilliSecondSince1970(double stamp)
{
    // 1457152200 is below the limit and is multiplied, 1457152200000 is above it and stays, and
    // both give the same moment. Milliseconds from before the middle of 1974 would be taken for
    // seconds.
    return QDateTime::fromMSecsSinceEpoch(qint64(stamp > 1.4e11 ? stamp : stamp * 1000));
}

}
