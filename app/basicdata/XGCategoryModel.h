#pragma once

#include <QVariant>

/// A category of questions, with the levels below it.
struct XGCategoryModel {
    qint64 ID = 0;
    QString innerName;
    QString displayName;
    QString parentID;
    QString parentName;
    QVariantList levelArray = {};
};
