#include "app/common/TextForm.h"

#include <QJsonDocument>

QString textForm(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::UnknownType: return "(null)";
    case QMetaType::Nullptr: return "<null>";
    case QMetaType::Bool: return value.toBool() ? "1" : "0";
    case QMetaType::QVariantList:
    case QMetaType::QVariantMap: return QJsonDocument::fromVariant(value).toJson(QJsonDocument::Compact);
    default: return value.toString();
    }
}
