#pragma once

#include "app/common/TextForm.h"

#include <QJsonDocument>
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
        Model model;
        model.autoParseToModel(value.toMap());
        return model;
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

    void autoParseToModel(const QVariantMap &entry)
    {
        Model &model = static_cast<Model &>(*this);
        fill(model, entry, Model::fields);
        model.autoParseToModelExpand(entry);
    }

    /// A model that needs more than its table has one of these of its own.
    void autoParseToModelExpand(const QVariantMap &) {}

    QByteArray getJSON(QJsonDocument::JsonFormat format = QJsonDocument::Compact) const
    {
        return QJsonDocument::fromVariant(getObjectData()).toJson(format);
    }

    /// A text that was never filled is a null.
    QVariantMap getObjectData() const
    {
        QVariantMap data;
        for (const Field &field : Model::fields)
            std::visit([&](auto member) { data.insert(field.key, dataOf(self().*member)); }, field.member);
        return data;
    }

protected:
    static Model parsed(const QVariantMap &entry, std::initializer_list<Field> fields)
    {
        Model model;
        fill(model, entry, fields);
        return model;
    }

private:
    const Model &self() const { return static_cast<const Model &>(*this); }

    static void fill(Model &model, const QVariantMap &entry, const auto &fields)
    {
        for (const Field &field : fields)
            if (const QVariant value = entry.value(field.key); value.isValid())
                std::visit([&](auto member) { assign(model.*member, value); }, field.member);
    }

    static QVariant dataOf(const QString &text) { return text.isNull() ? QVariant::fromValue(nullptr) : text; }
    static QVariant dataOf(const auto &value) { return value; }

    static void assign(QString &text, const QVariant &value)
    {
        if (value.isNull())
            text = "";
        else if (value.canConvert<QString>())
            text = textForm(value);
    }
    static void assign(qint64 &number, const QVariant &value) { number = integerForm(value); }
    static void assign(QVariantList &list, const QVariant &value) { list = value.toList(); }
};
