/*
 * Stores the first file of a request in the store's "files" folder under a fresh random name and
 * answers with its address. The suffix comes from the type detected in the data.
 */
#include "service/world/Operation.h"

#include <QDir>
#include <QMimeDatabase>
#include <QUuid>

namespace service {
namespace {

// Clients name neither file nor type truly, so both come from the data.
Result upload(Call &call)
{
    if (call.request.files.isEmpty())
        return {Refused, "没有收到文件"};
    const QByteArray data = call.request.files[0].data;
    const QString folder = call.world.store.folder + "/files/";
    const QString suffix = QMimeDatabase().mimeTypeForData(data).preferredSuffix();
    const QString name = QUuid::createUuid().toString(QUuid::Id128) + "." + suffix;
    QFile file(folder + name);
    // The checks run in this order, as the folder must exist before the file can be opened. A
    // write that stores fewer bytes than were received also counts as failed.
    if (!QDir().mkpath(folder) || !file.open(QFile::WriteOnly) || file.write(data) != data.size())
        return {Refused, "文件保存失败"};
    return QJsonObject{{"url", "{service}/files/" + name}};
}

}

const Operations uploadOperations{
    {"/upload", upload},
    {"/upload/upload4tutor", upload},
};

}
