#include "app/common/XGScheme.h"

void XGScheme::createFileTable()
{
    db.run("CREATE TABLE IF NOT EXISTS tvfile(ID INTEGER PRIMARY KEY AUTOINCREMENT, fileID TEXT, userID INTEGER, "
           "paperID INTEGER, paperName TEXT, homeWorkID INTEGER, homeWorkName TEXT,createTime TEXT)");
}

bool XGScheme::insertFileWithFileID(const QString &fileID, qint64 userID, qint64 paperID, const QString &paperName,
                                    qint64 homeWorkID, const QString &homeWorkName, const QString &createTime)
{
    return db
        .run("INSERT INTO tvfile (fileID, userID, paperID, paperName, homeWorkID, homeWorkName, createTime) "
             "VALUES ( ?, ?, ?, ?, ?, ?, ? )",
             {fileID, userID, paperID, paperName, homeWorkID, homeWorkName, createTime})
        .has_value();
}

QList<XGFileModel> XGScheme::resultFileListByUserID(qint64 userID) const
{
    return files("SELECT * FROM tvfile WHERE userID = ? order by createTime desc ", userID);
}

std::optional<XGFileModel> XGScheme::resultFileByFileID(const QString &fileID) const
{
    const auto found = files("SELECT * FROM tvfile WHERE fileID = ? ", fileID);
    return found.isEmpty() ? std::nullopt : std::optional(found.last());
}

bool XGScheme::deleteFileAtIndex(qint64 ID) { return db.run("DELETE FROM tvfile WHERE ID = ?", {ID}).has_value(); }

QList<XGFileModel> XGScheme::files(const QString &statement, const QVariant &value) const
{
    QList<XGFileModel> files;
    auto rows = db.run(statement, {value});
    while (rows && rows->next()) {
        const auto column = [&](int index) { return rows->value(index); };
        files.append({column(0).toLongLong(), column(1).toString(), column(2).toLongLong(), column(3).toLongLong(),
                      column(4).toString(), column(5).toLongLong(), column(6).toString(), column(7).toString()});
    }
    return files;
}
