#pragma once

#include <QVariant>

/// What the reference tables say of subjects and their textbooks, and what the student has chosen among them.
namespace subjects {

inline constexpr char junior[] = "初中", senior[] = "高中";

/// A subject or a textbook version.
struct Entry {
    QString name = {}; // a subject's is without its section: "语文"
    QString id = {};
};

Entry firstSubject(const QString &section);
/// The subjects of a section in the order of their table; with or without the two that combine others.
QList<Entry> all(const QString &section);
QList<Entry> single(const QString &section);
/// The subjects that have textbooks, and the versions of one of them, named with its section: "初中语文".
QList<Entry> withTextbooks(const QString &section);
QList<Entry> versions(const QString &section, const QString &subject);

enum class Papers { FiveYearReal = 1, ThreeYearSimulate };
enum class PaperTab { Papers, KnowledgePoints };
/// The setting that keeps the subject of a paper list's tab.
QString keyOf(Papers list, PaperTab tab);

/// The section that the student works in.
QString currentSection();
/// Choices are kept for each section apart. Remembering changes only the entries given.
QVariantMap remembered(const QString &key, const QString &section = currentSection());
void remember(const QString &key, const QVariantMap &entries, const QString &section = currentSection());
/// The entries "subject" and "subjectID" of a choice; Chinese while there are none.
Entry rememberedSubject(const QString &key, const QString &section = currentSection());
void rememberSubject(const QString &key, const Entry &subject, const QString &section = currentSection());

}
