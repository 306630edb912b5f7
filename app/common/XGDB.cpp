#include "app/common/XGDB.h"

#include "platform/base/Folders.h"

#include <QFile>
#include <QSqlError>
#include <QUuid>

namespace {

QString pathOf(const QString &fileName) { return folders::documents() + "/" + fileName; }

}

XGDB::XGDB(const QString &fileName) : db(QSqlDatabase::addDatabase("QSQLITE", QUuid::createUuid().toString()))
{
    db.setDatabaseName(pathOf(fileName));
    // Nothing is copied over a file that is there. A copy is as read-only as the resource.
    if (QFile::copy(":/" + fileName, db.databaseName()))
        QFile::setPermissions(db.databaseName(), QFile::ReadOwner | QFile::WriteOwner);
    if (!open() || !isDamaged())
        return;
    db.close();
    folders::setAside(db.databaseName());
    open();
}

XGDB::~XGDB()
{
    const QString name = db.connectionName();
    db = {};
    QSqlDatabase::removeDatabase(name);
}

bool XGDB::open()
{
    if (!db.open())
        qWarning("%s could not be opened: %s", qPrintable(db.databaseName()), qPrintable(db.lastError().text()));
    return db.isOpen();
}

bool XGDB::isDamaged() const
{
    QSqlQuery check("PRAGMA quick_check(1)", db);
    if (check.next())
        return check.value(0) != "ok";
    // SQLITE_CORRUPT and SQLITE_NOTADB; a file that is merely locked is sound.
    return QStringList{"11", "26"}.contains(check.lastError().nativeErrorCode());
}

std::optional<QSqlQuery> XGDB::run(const QString &statement, const QVariantList &values) const
{
    QSqlQuery query(db);
    if (!db.isOpen() || !query.prepare(statement))
        return {};
    for (const QVariant &value : values)
        query.addBindValue(value);
    if (!query.exec())
        return {};
    return query;
}

void XGDB::deleteDatabase(const QString &fileName) { QFile::remove(pathOf(fileName)); }
