#pragma once

#include <QDateTime>

// The engine's labels for times, seen from now.

/// For a list of messages: the time for today, "昨天" with the time, else the date.
QString cp_formattedTime(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The age in the nearest number of minutes, hours, days or years; month and day from a month to a year.
QString cp_timeIntervalDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The time; with "昨天", with the weekday within a week, and with the date before that.
QString cp_minuteDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());

/// The age in whole minutes or hours for six hours, then day and time.
QString cp_formattedDateDescription(const QDateTime &date, const QDateTime &now = QDateTime::currentDateTime());
