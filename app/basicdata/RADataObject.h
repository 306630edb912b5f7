#pragma once

#include <QVariant>

/// A node of a chapter or knowledge-point tree, as practice screens show it.
struct RADataObject {
    QString name;
    qint64 ID = 0;
    qint64 parentID = 0; // a root has its own id here
    QString parentName;  // a root has the tree's caption here
    QList<RADataObject> children = {};
    qint64 quesCount = 10;
    qint64 level = 0;

    /// Without its children.
    static RADataObject initWithItem(const QVariantMap &item)
    {
        return {.name = item["displayName"].toString(),
                .ID = item["id"].toLongLong(),
                .parentID = item["parentId"].toLongLong(),
                .parentName = item["pname"].toString(),
                .level = item["level"].toLongLong()};
    }
};
