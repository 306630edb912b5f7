#include "app/common/TextForm.h"

#include <QJsonDocument>

#include <cstdlib>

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

qint64 integerForm(const QVariant &value)
{
    // A real number's own text may have an exponent.
    const QString text = value.typeId() == QMetaType::Double ? QString::number(value.toDouble(), 'f') : textForm(value);
    return std::strtoll(text.toUtf8().constData(), nullptr, 10);
}
