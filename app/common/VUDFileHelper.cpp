#include "app/common/VUDFileHelper.h"

#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QFile>
#include <QFileInfo>

QString VUDFileHelper::filePath(const QString &name) { return docPaths() + name; }

QString VUDFileHelper::docPaths() { return folders::documents() + "/"; }

QString VUDFileHelper::fileName(const QString &path) { return QFileInfo(path).fileName(); }

bool VUDFileHelper::isExistFile(const QString &name) { return QFileInfo::exists(filePath(name)); }

bool VUDFileHelper::writeAppData(const QVariant &object, const QString &name)
{
    return propertylist::write(filePath(name), object);
}

QVariantMap VUDFileHelper::readAppData(const QString &name)
{
    return propertylist::read(filePath(name)).value_or(QVariant()).toMap();
}

QByteArray VUDFileHelper::readDataByFileName(const QString &name) { return readDataByFilePath(filePath(name)); }

QByteArray VUDFileHelper::readDataByFilePath(const QString &path) { return folders::readFile(path); }
