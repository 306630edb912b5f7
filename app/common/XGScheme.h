#pragma once

#include "app/common/XGDB.h"

/// A paper that a student downloaded.
struct XGFileModel {
    qint64 ID = 0;
    QString fileID;
    qint64 userID = 0;
    qint64 paperID = 0;
    QString paperName;
    qint64 homeWorkID = 0;
    QString homeWorkName;
    QString createTime;
};

/// The table of downloaded papers, in "tovani.db".
class XGScheme : public XGDBBase
{
public:
    using XGDBBase::XGDBBase;

    /// When it fails, so does every insert.
    void createFileTable();

    [[nodiscard]] bool insertFileWithFileID(const QString &fileID, qint64 userID, qint64 paperID,
                                            const QString &paperName, qint64 homeWorkID, const QString &homeWorkName,
                                            const QString &createTime);

    /// The newest first.
    QList<XGFileModel> resultFileListByUserID(qint64 userID) const;
    std::optional<XGFileModel> resultFileByFileID(const QString &fileID) const;

    /// Takes the row's ID, not its place in the list.
    bool deleteFileAtIndex(qint64 ID);

private:
    QList<XGFileModel> files(const QString &statement, const QVariant &value) const;
};
