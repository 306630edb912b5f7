#pragma once

#include <QDateTime>

/// How lists show dates: shortly, and seen from now.
namespace dates {

/// A label for chat lists: the time for today, "昨天" with the time, else month and day.
QString formattedTime(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());
QString formattedTimeFromTimeInterval(qint64 stamp);

/// The age in minutes, hours, days or years.
QString timeIntervalDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The time, with the weekday for the last week and the date before that.
QString minuteDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The age for the last six hours, then the time, then month and day.
QString formattedDateDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The age of a date such as "2016-03-05 12:30:00", which may be cut short.
QString stringFromCurrent(const QString &date, const QDateTime &now = QDateTime::currentDateTime());
QDateTime string2Date(const QString &date);

/// "yyyy-MM-dd HH:mm:ss" of a stamp that is given as text. What is a date for readers already stays as it is.
QString timeStamp(const QString &given);

/// The service stamps in seconds, the messaging engine in milliseconds; both are understood.
QDateTime dateWithTimeIntervalInMilliSecondSince1970(double stamp);

}
