#pragma once

#include "app/contacts/people/ChineseToPinyin.h"
#include "platform/ui/lists/ListLayout.h"

#include <QStringList>

#include <algorithm>
#include <array>

/// Records as an address book files them: under the letters A to Z, and what begins with no letter under "#".
template <typename Record>
class IndexedSections
{
public:
    static constexpr int count = 27;

    IndexedSections() = default;

    /// Each is filed and ordered by its key, which is in capitals; those with the same key keep their order.
    IndexedSections(const QList<Record> &records, const auto &keyOf)
    {
        QList<std::pair<QString, const Record *>> keyed;
        for (const Record &record : records)
            keyed.emplace_back(keyOf(record), &record);
        std::ranges::stable_sort(keyed, {}, &decltype(keyed)::value_type::first);
        for (const auto &[key, record] : keyed)
            sections[sectionForString(key)] << *record;
    }

    /// The key that files a name under the first letter of its pinyin, and orders it no further.
    static QString initialOf(const QString &name) { return ChineseToPinyin::pinyinFromChineseString(name).left(1); }

    int rowsIn(int section) const { return int(sections[section].size()); }
    Record at(ListIndex index) const { return sections[index.section].value(index.row); }

    /// A section without records has no header.
    QString header(int section) const { return sections[section].isEmpty() ? QString() : title(section); }
    QStringList headers() const
    {
        return each([this](int section) { return header(section); });
    }
    static QStringList titles() { return each(title); }

private:
    static int sectionForString(const QString &key)
    {
        const char16_t first = key.isEmpty() ? u'#' : key.front().unicode();
        return first >= 'A' && first <= 'Z' ? first - 'A' : count - 1;
    }

    static QString title(int section) { return QChar(section < count - 1 ? 'A' + section : '#'); }

    static QStringList each(const auto &textOf)
    {
        QStringList texts;
        for (int section = 0; section < count; ++section)
            texts << textOf(section);
        return texts;
    }

    std::array<QList<Record>, count> sections;
};
