#include "classroom/ui/diagnosis/BKReport.h"

#include "platform/base/DeviceFacts.h"
#include "platform/base/UserDefaults.h"

#include <QCoreApplication>
#include <QJsonDocument>

namespace {

QJsonObject stored(std::initializer_list<std::pair<QString, QString>> members)
{
    QJsonObject object;
    for (const auto &[name, key] : members)
        if (UserDefaults::standard().contains(key))
            object[name] = QJsonValue::fromVariant(UserDefaults::standard().value(key));
    return object;
}

}

// The service knows this client by the system "iOS", and takes a blank for a processor that it does not know.
BKReport::BKReport()
    : facts{{"hardWare", QJsonObject{{"device", device::modelName()}, {"cpu", " "}, {"mem", " "}}},
            {"os",
             QJsonObject{{"type", "iOS"}, {"version", device::systemVersion()}, {"apilevel", device::systemVersion()}}},
            {"app",
             QJsonObject{{"name", QCoreApplication::applicationName()},
                         {"version", QCoreApplication::applicationVersion()}}},
            {"conf",
             stored({{"id", "confId"}, {"name", "confName"}, {"siteid", "confSiteId"}, {"sitename", "confSiteName"}})},
            {"user", stored({{"id", "userId"}, {"name", "userName"}, {"role", "userRole"}})}}
{
}

QByteArray BKReport::text(const QString &timeStr) const
{
    QJsonObject report = facts;
    report["timeStr"] = timeStr;
    return QJsonDocument(report).toJson().replace('\n', "");
}
