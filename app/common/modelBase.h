#pragma once

#include <QVariant>

#include <optional>
#include <variant>

/// A model that is filled from an entry of a reply by a table of its fields, said once:
///
///     struct Area : modelBase<Area> {
///         QString region_name;
///         qint64 region_id = 0;
///         static constexpr Field fields[] = {{"region_name", &Area::region_name}, {"region_id", &Area::region_id}};
///     };
///
///     const QList<Area> areas = Area::modelsWithRows(reply.rows());
///
/// Numbers and texts turn into each other. A missing key leaves its field as it was; a null empties it.
template <typename Model>
class modelBase
{
public:
    struct Field {
        const char *key;
        std::variant<QString Model::*, qint64 Model::*, QVariantList Model::*> member;
    };

    /// Nothing when the value is no dictionary.
    static std::optional<Model> modelAutoParseWithDictionary(const QVariant &value)
    {
        if (value.typeId() != QMetaType::QVariantMap)
            return {};
        return parsed(value.toMap(), Model::fields);
    }

    /// One model for each dictionary among the rows.
    static QList<Model> modelsWithRows(const QVariantList &rows)
    {
        QList<Model> models;
        for (const QVariant &row : rows)
            if (auto model = modelAutoParseWithDictionary(row))
                models.append(*std::move(model));
        return models;
    }

    QVariantMap getObjectData() const
    {
        QVariantMap data;
        for (const Field &field : Model::fields)
            std::visit([&](auto member) { data.insert(field.key, self().*member); }, field.member);
        return data;
    }

protected:
    template <typename Table = std::initializer_list<Field>>
    static Model parsed(const QVariantMap &entry, const Table &fields)
    {
        Model model;
        for (const Field &field : fields)
            if (const QVariant value = entry.value(field.key); value.isValid())
                std::visit([&](auto member) { assign(model.*member, value); }, field.member);
        return model;
    }

private:
    const Model &self() const { return static_cast<const Model &>(*this); }

    static void assign(QString &text, const QVariant &value)
    {
        if (value.canConvert<QString>() || value.isNull())
            text = value.toString();
    }
    static void assign(qint64 &number, const QVariant &value) { number = value.toLongLong(); }
    static void assign(QVariantList &list, const QVariant &value) { list = value.toList(); }
};
