#include "app/basicdata/Subjects.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/common/VUDFileHelper.h"

namespace subjects {
namespace {

constexpr int sectionLength = 2;

QVariantList records(const QString &table, const QString &section)
{
    QVariantList found;
    for (const QVariant &record : CFReadlocData::getArrayBasicDataWithFileName(table))
        if (record.toMap()["section"] == section)
            found += record.toMap()["content"].toList();
    return found;
}

QList<Entry> entries(const QVariantList &records, const char *name, const char *id, int nameStart = 0)
{
    QList<Entry> list;
    for (const QVariant &record : records)
        list.append({record.toMap()[name].toString().mid(nameStart), QString::number(record.toMap()[id].toLongLong())});
    return list;
}

QString entryOf(const QString &section) { return section == junior ? "middle" : "high"; }

}

Entry firstSubject(const QString &section) { return {"语文", section == junior ? "189" : "200"}; }

QList<Entry> all(const QString &section)
{
    return entries(records("Subject", section), "Subject", "ID", sectionLength);
}

QList<Entry> single(const QString &section)
{
    QList<Entry> list = all(section);
    list.removeIf([](const Entry &subject) { return subject.name == "理综" || subject.name == "文综"; });
    return list;
}

QList<Entry> withTextbooks(const QString &section)
{
    return entries(records("TeachVersion", section), "subject", "ID", sectionLength);
}

QList<Entry> versions(const QString &section, const QString &subject)
{
    for (const QVariant &record : records("TeachVersion", section))
        if (record.toMap()["subject"] == subject)
            return entries(record.toMap()["jcName"].toList(), "displayName", "id");
    return {};
}

QString keyOf(Papers list, PaperTab tab)
{
    if (list == Papers::FiveYearReal)
        return tab == PaperTab::Papers ? keys::fiveYearReal_Paper : keys::fiveYearReal_Info;
    return tab == PaperTab::Papers ? keys::threeYearSimulate_Paper : keys::threeYearSimulate_Info;
}

QString currentSection()
{
    const QString stored = settings().text(keys::section);
    return stored.isEmpty() ? junior : stored;
}

QVariantMap remembered(const QString &key, const QString &section)
{
    return settings().value(key).toMap()[entryOf(section)].toMap();
}

void remember(const QString &key, const QVariantMap &entries, const QString &section)
{
    QVariantMap choice = remembered(key, section);
    choice.insert(entries);
    QVariantMap sections = settings().value(key).toMap();
    sections[entryOf(section)] = choice;
    settings().set(key, sections);
}

Entry rememberedSubject(const QString &key, const QString &section)
{
    const QVariantMap choice = remembered(key, section);
    const Entry subject{choice["subject"].toString(), choice["subjectID"].toString()};
    return subject.name.isEmpty() ? firstSubject(section) : subject;
}

void rememberSubject(const QString &key, const Entry &subject, const QString &section)
{
    remember(key, {{"subject", subject.name}, {"subjectID", subject.id}}, section);
}

}
