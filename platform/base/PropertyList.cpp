#include "platform/base/PropertyList.h"

#include "platform/base/Folders.h"

#include <plist/plist.h>

#include <QDateTime>

#include <cstdlib>
#include <memory>

namespace propertylist {
namespace {

struct Free {
    void operator()(void *node) const { plist_free(node); }
};
using Node = std::unique_ptr<void, Free>;

// Property lists count seconds from the first day of 2001.
constexpr qint64 epoch = 978307200;

QVariant toVariant(plist_t node);

QVariant textOf(plist_t node)
{
    char *text = nullptr;
    plist_get_string_val(node, &text);
    const QString copy = QString::fromUtf8(text);
    std::free(text);
    return copy;
}

QVariant dataOf(plist_t node)
{
    std::uint64_t size = 0;
    const char *bytes = plist_get_data_ptr(node, &size);
    return QByteArray(bytes, qsizetype(size));
}

QVariant dateOf(plist_t node)
{
    std::int32_t seconds = 0, microseconds = 0;
    plist_get_date_val(node, &seconds, &microseconds);
    return QDateTime::fromMSecsSinceEpoch((epoch + seconds) * 1000 + microseconds / 1000, Qt::UTC);
}

QVariant mapOf(plist_t node)
{
    QVariantMap map;
    plist_dict_iter next = nullptr;
    plist_dict_new_iter(node, &next);
    while (true) {
        char *key = nullptr;
        plist_t value = nullptr;
        plist_dict_next_item(node, next, &key, &value);
        if (!value)
            break;
        map.insert(QString::fromUtf8(key), toVariant(value));
        std::free(key);
    }
    std::free(next);
    return map;
}

QVariant listOf(plist_t node)
{
    QVariantList list;
    for (std::uint32_t i = 0; i < plist_array_get_size(node); ++i)
        list.append(toVariant(plist_array_get_item(node, i)));
    return list;
}

QVariant toVariant(plist_t node)
{
    switch (plist_get_node_type(node)) {
    case PLIST_BOOLEAN: {
        std::uint8_t value = 0;
        plist_get_bool_val(node, &value);
        return value != 0;
    }
    case PLIST_UINT: {
        std::uint64_t value = 0;
        plist_get_uint_val(node, &value);
        return qint64(value);
    }
    case PLIST_REAL: {
        double value = 0;
        plist_get_real_val(node, &value);
        return value;
    }
    case PLIST_STRING: return textOf(node);
    case PLIST_DATA: return dataOf(node);
    case PLIST_DATE: return dateOf(node);
    case PLIST_ARRAY: return listOf(node);
    case PLIST_DICT: return mapOf(node);
    default: return {};
    }
}

plist_t toNode(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::Bool: return plist_new_bool(value.toBool());
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong: return plist_new_uint(std::uint64_t(value.toLongLong()));
    case QMetaType::Float:
    case QMetaType::Double: return plist_new_real(value.toDouble());
    case QMetaType::QString: return plist_new_string(value.toString().toUtf8().constData());
    case QMetaType::QByteArray: {
        const QByteArray bytes = value.toByteArray();
        return plist_new_data(bytes.constData(), std::uint64_t(bytes.size()));
    }
    case QMetaType::QDateTime: return plist_new_date(std::int32_t(value.toDateTime().toSecsSinceEpoch() - epoch), 0);
    case QMetaType::QStringList:
    case QMetaType::QVariantList: {
        plist_t list = plist_new_array();
        for (const QVariant &item : value.toList())
            if (plist_t node = toNode(item))
                plist_array_append_item(list, node);
        return list;
    }
    case QMetaType::QVariantHash:
    case QMetaType::QVariantMap: {
        plist_t map = plist_new_dict();
        const QVariantMap entries = value.toMap();
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            if (plist_t node = toNode(entry.value()))
                plist_dict_set_item(map, entry.key().toUtf8().constData(), node);
        return map;
    }
    default: return nullptr;
    }
}

}

std::optional<QVariant> parse(const QByteArray &bytes)
{
    plist_t root = nullptr;
    if (bytes.isEmpty())
        return {};
    plist_from_memory(bytes.constData(), std::uint32_t(bytes.size()), &root);
    if (!root)
        return {};
    return toVariant(Node(root).get());
}

std::optional<QVariant> read(const QString &path) { return parse(folders::readFile(path)); }

QByteArray toXml(const QVariant &value)
{
    const Node root(toNode(value));
    if (!root)
        return {};
    char *xml = nullptr;
    std::uint32_t size = 0;
    plist_to_xml(root.get(), &xml, &size);
    const QByteArray copy(xml, qsizetype(size));
    plist_to_xml_free(xml);
    return copy;
}

bool write(const QString &path, const QVariant &value)
{
    const QByteArray xml = toXml(value);
    return !xml.isEmpty() && folders::writeFile(path, xml);
}

}
