#include "app/basicdata/CFReadlocData.h"

#include "app/basicdata/BasicData.h"
#include "platform/base/PropertyList.h"

namespace {

QVariant read(const QString &table)
{
    return propertylist::read(basicdata::pathOf(table)).value_or(QVariant()).toMap().value("results");
}

}

QVariantList CFReadlocData::getArrayBasicDataWithFileName(const QString &table) { return read(table).toList(); }

QVariantMap CFReadlocData::getDictionaryBasicDataWithFileName(const QString &table) { return read(table).toMap(); }
