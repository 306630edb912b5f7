#pragma once

#include "messaging/base/CPError.h"

#include <QJsonObject>
#include <QTime>

/// How the service pushes to the user, and where the user's last backup lies: a part of the user's record there.
/// What is not known is not written.
struct CPPushNotificationOptions {
    enum class DisplayStyle : qint64 { Unknown = -1, SimpleBanner, MessageSummary };
    enum class NoDisturb { Unknown = -1, AllDay, Period, Off };
    static constexpr quint64 noHour = ~quint64(0);

    /// Takes what the user's record says.
    void apply(const QJsonObject &entity);
    /// What changes the record into these options.
    QJsonObject changes() const;
    /// Whether those would change nothing here.
    bool include(const CPPushNotificationOptions &others) const;

    /// The hours as they count: those of the fields, unless it is the whole day.
    quint64 startHour() const { return noDisturbStatus == NoDisturb::AllDay ? 0 : noDisturbingStartH; }
    quint64 endHour() const { return noDisturbStatus == NoDisturb::AllDay ? 24 : noDisturbingEndH; }

    /// Whether the user wants to hear of nothing at that time of the day.
    bool isQuietAt(QTime time) const;

    QString nickname = {};
    DisplayStyle displayStyle = DisplayStyle::Unknown;

    NoDisturb noDisturbStatus = NoDisturb::Unknown;
    quint64 noDisturbingStartH = noHour, noDisturbingEndH = noHour;
    /// Only read.
    quint64 noDisturbingStartM = 0, noDisturbingEndM = 0;

    /// The addresses of its parts, joined with ",".
    QString backupPaths = {};
    QString backupType = "ios";
    quint64 backupDataSize = 0;
    /// In seconds since 1970.
    double backupTimeInterval = 0;

    /// For the application; the service knows neither.
    bool noDisturbing = false;
    QString backupVersion = {};
};

/// The groups that send no pushes, or why the service did not say.
struct CPIgnoredGroups {
    QStringList ids = {};
    CPOutcome error = {};
};

/// The options as the service has them now, or why it did not take them.
struct CPPushOptionsResult {
    std::optional<CPPushNotificationOptions> options = {};
    CPOutcome error = {};
};
