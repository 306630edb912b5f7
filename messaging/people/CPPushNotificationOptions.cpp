#include "messaging/people/CPPushNotificationOptions.h"

#include "messaging/base/TextUtils.h"

#include <QVariant>

void CPPushNotificationOptions::apply(const QJsonObject &entity)
{
    const auto take = [&](const QString &key, quint64 &field) {
        if (entity.contains(key))
            field = entity[key].toVariant().toULongLong();
    };
    if (const QString name = safeStringValueForKey(entity, "nickname"); !name.isEmpty())
        nickname = name;
    displayStyle = DisplayStyle(entity["notification_display_style"].toVariant().toLongLong());

    if (entity["notification_no_disturbing"].toVariant().toBool()) {
        noDisturbingStartH = startHour();
        noDisturbingEndH = endHour();
        take("notification_no_disturbing_start", noDisturbingStartH);
        take("notification_no_disturbing_startM", noDisturbingStartM);
        take("notification_no_disturbing_end", noDisturbingEndH);
        take("notification_no_disturbing_endM", noDisturbingEndM);
        noDisturbStatus = noDisturbingStartH == 0 && noDisturbingEndH == 24 ? NoDisturb::AllDay : NoDisturb::Period;
    } else {
        noDisturbingStartH = noDisturbingEndH = noHour;
        noDisturbStatus = NoDisturb::Off;
    }

    if (entity.contains("backup_paths") && entity["backup_type"] == "ios") {
        backupType = "ios";
        backupPaths = entity["backup_paths"].toVariant().toStringList().join(',');
        backupDataSize = entity["backup_data_size"].toVariant().toULongLong();
        backupTimeInterval = entity["backup_time"].toVariant().toDouble();
    }
}

QJsonObject CPPushNotificationOptions::changes() const
{
    QJsonObject changes;
    if (!nickname.isEmpty())
        changes["nickname"] = nickname;
    if (displayStyle > DisplayStyle::Unknown)
        changes["notification_display_style"] = int(displayStyle);
    if (noDisturbStatus != NoDisturb::Unknown)
        changes["notification_no_disturbing"] = noDisturbStatus != NoDisturb::Off;
    if (noDisturbStatus == NoDisturb::AllDay || noDisturbStatus == NoDisturb::Period) {
        changes["notification_no_disturbing_start"] = qint64(startHour());
        changes["notification_no_disturbing_end"] = qint64(endHour());
    }
    if (!backupPaths.isNull()) {
        changes["backup_type"] = backupType;
        changes["backup_paths"] = backupPaths;
        changes["backup_data_size"] = qint64(backupDataSize);
        changes["backup_time"] = backupTimeInterval;
    }
    return changes;
}

bool CPPushNotificationOptions::include(const CPPushNotificationOptions &others) const
{
    const QJsonObject own = changes(), wanted = others.changes();
    return std::ranges::all_of(wanted.keys(), [&](const QString &key) { return own[key] == wanted[key]; });
}

bool CPPushNotificationOptions::isQuietAt(QTime time) const
{
    if (noDisturbStatus != NoDisturb::Period)
        return noDisturbStatus == NoDisturb::AllDay;
    const quint64 now = time.hour() * 60 + time.minute();
    const quint64 begin = noDisturbingStartH * 60 + noDisturbingStartM, end = noDisturbingEndH * 60 + noDisturbingEndM;
    const bool hasBegun = begin <= now, lasts = now < end;
    return begin <= end ? hasBegun && lasts : hasBegun || lasts; // a night has midnight in it
}
