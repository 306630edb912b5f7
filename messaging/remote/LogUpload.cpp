#include "messaging/remote/LogUpload.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/config/XDHttpManager.h"
#include "platform/base/DeviceFacts.h"
#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QFileInfo>
#include <QTemporaryDir>

namespace {

CPOutcome report(const QString &uuid)
{
    const CPConfigManager &config = CPConfigManager::shareManager();
    QJsonObject fields{{"model", "ios"},
                       {"logfile_uuid", uuid},
                       {"uploadDate", QDateTime::currentDateTimeUtc().toString("yyyy-MM-dd HH:mm:ss +0000")}};
    for (const auto &[name, value] : {std::pair{"sdk_version", config.sdkConfig().sdkVersion},
                                      {"os_version", device::systemVersion()},
                                      {"login_username", config.loginAccount()},
                                      {"appkey", config.appkey()}})
        if (!value.isEmpty())
            fields[name] = value;
    return XDHttpManager::httpWithApiAfterServerAddress({.path = "chirpa/logger/devicelogs",
                                                         .method = RestRequest::Method::Post,
                                                         .parameters = fields,
                                                         .withToken = false})
        .error;
}

}

CPOutcome uploadLogToServer()
{
    QList<zip::Entry> logs;
    for (const QString &path : zip::allFilesAtPath(DirectoryUtils::logDir()))
        logs.append({path, QFileInfo(path).fileName()});
    if (logs.isEmpty())
        return {};

    const QTemporaryDir folder(folders::temporary() + "/log");
    const QString archive = folder.filePath(QString("log%1.zip").arg(QDateTime::currentMSecsSinceEpoch()));
    if (!folder.isValid() || !zip::pack(archive, logs))
        return errors::LogUploadFailure;
    const RestReply reply = XDHttpManager::uploadWithApiAfterServerAddress(
        {.path = "chirpa/logger/chatfiles", .withToken = false}, {archive});
    if (reply.error)
        return reply.error;
    const QString uuid = reply.lastEntity()["uuid"].toString();
    return uuid.isEmpty() ? errors::LogUploadFailure : report(uuid);
}
