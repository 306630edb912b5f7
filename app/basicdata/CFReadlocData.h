#pragma once

#include <QVariant>

/// Reads the reference tables, anew each time. A table that is not there yet is empty.
struct CFReadlocData {
    static QVariantList getArrayBasicDataWithFileName(const QString &table);
    static QVariantMap getDictionaryBasicDataWithFileName(const QString &table);
};
