#include "platform/base/Texts.h"

#include "platform/base/Folders.h"

#include <QDir>
#include <QHash>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

QHash<QString, QString> readTables()
{
    QHash<QString, QString> texts;
    for (const QFileInfo &table : QDir(":/texts").entryInfoList()) {
        const QJsonObject entries = QJsonDocument::fromJson(folders::readFile(table.filePath())).object();
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            texts.insert(entry.key(), entry.value().toString());
    }
    return texts;
}

}

QString text(const QString &key)
{
    static const QHash<QString, QString> texts = readTables();
    return texts.value(key, key);
}
