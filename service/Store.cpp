/*
 * Holds the students in memory by uid and reads content from the program's resources when it is
 * first asked for. The constructor adds the students written in content, then lets documents in
 * the state folder take their place. Lookups hand out pointers into the map; a change made through
 * them marks the student, and save() writes those that are marked. Login tokens are kept only as
 * digests, so signIn() is the one place where the plain token can be had.
 */
#include "service/Store.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QSaveFile>
#include <QUuid>

namespace service {
namespace {

/// Content names days from today, so that there is always homework for tomorrow: "@-2 18:30@" is half past six the day
/// before yesterday, and "@-2 18:30 s@" the same in seconds since 1970.
QString withDates(const QString &text)
{
    static const QRegularExpression mark("@([+-]?\\d+)(?: (\\d\\d:\\d\\d))?( s)?@");
    QString result;
    qsizetype done = 0;
    for (const auto &match : mark.globalMatch(text)) {
        const QDate day = QDate::currentDate().addDays(match.captured(1).toInt());
        // With no time in the mark this is midnight, so "@0 s@" gives the second at which today
        // began.
        const QDateTime time(day, QTime::fromString(match.captured(2), "hh:mm"));
        result += text.sliced(done, match.capturedStart() - done);
        result += !match.captured(3).isEmpty() ? QString::number(time.toSecsSinceEpoch())
            : match.captured(2).isEmpty()      ? day.toString("yyyy-MM-dd")
                                               : time.toString("yyyy-MM-dd hh:mm");
        done = match.capturedEnd();
    }
    return result + text.sliced(done);
}

QJsonValue readContent(const QString &name)
{
    QFile file(":/service/" + name + ".json");
    // A content file that is absent or malformed ends the program here, instead of giving an empty
    // value that would be noticed much later.
    if (!file.open(QFile::ReadOnly))
        qFatal("There is no service/content/%s.json", qPrintable(name));
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(withDates(QString::fromUtf8(file.readAll())).toUtf8(), &error);
    if (document.isNull())
        qFatal("service/content/%s.json: %s at byte %d", qPrintable(name), qPrintable(error.errorString()), error.offset);
    return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
}

// There is no salt, because withToken() searches by the digest alone and equal tokens must give
// equal digests.
QString tokenDigest(const QString &token)
{
    return QCryptographicHash::hash(token.toUtf8(), QCryptographicHash::Sha256).toHex();
}

}

Store::Store(const QString &folder) : folder(folder)
{
    const QJsonArray written = content("students").toArray();
    // add() hashes the password and thereby marks the student as changed. The mark is cleared so
    // that only students who change later get a file.
    for (const auto &document : written)
        add(document.toObject()).isChanged = false;
    // Runs after the content students, so that a saved document replaces the whole written one of
    // the same uid. It bypasses add(), which would hash the saved password digest a second time.
    for (const QString &name : QDir(folder).entryList({"*.json"}, QDir::Files)) {
        QFile file(QDir(folder).filePath(name));
        if (file.open(QFile::ReadOnly))
            if (const auto document = QJsonDocument::fromJson(file.readAll()).object(); document.contains("uid"))
                students[document["uid"].toString()] = Student(document);
    }
}

QJsonValue Store::content(const QString &name) const
{
    // Dates are filled in when a name is first read and then stay, even if the service runs past
    // midnight.
    if (!contents.contains(name))
        contents[name] = readContent(name);
    return contents[name];
}

QJsonObject Store::item(const QString &list, const QString &id) const
{
    const QJsonArray items = content(list).toArray();
    // Ids are compared as text, so an id written as the number 7 is found by "7".
    for (const auto &item : items)
        if (item.toObject()["id"].toVariant().toString() == id)
            return item.toObject();
    return {};
}

Student *Store::student(const QString &uid)
{
    const auto found = students.find(uid);
    return found == students.end() ? nullptr : &found->second;
}

Student *Store::with(const QString &key, const QString &value)
{
    // An empty value finds nobody; otherwise it would match the first student who lacks the key.
    for (auto &[uid, student] : students)
        if (!value.isEmpty() && student.text(key) == value)
            return &student;
    return nullptr;
}

Student *Store::withAccount(const QString &account)
{
    Student *student = with("mobile", account);
    return student ? student : with("email", account);
}

Student *Store::withUserCode(const QString &code)
{
    return with("username", code);
}

Student *Store::withToken(const QString &token)
{
    return with("token", tokenDigest(token));
}

// Expects "pass" in plain text and replaces it with a salted digest. A student with the same uid
// is overwritten.
Student &Store::add(const QJsonObject &document)
{
    Student student(document);
    student.setSecret("pass", student.text("pass"));
    return students[student.uid()] = student;
}

// The pointers stay good when students are added, since a std::map does not move its elements.
QList<Student *> Store::allStudents()
{
    QList<Student *> all;
    for (auto &[uid, student] : students)
        all.append(&student);
    return all;
}

QString Store::signIn(Student &student)
{
    const QString token = QUuid::createUuid().toString(QUuid::Id128);
    student.set("token", tokenDigest(token));
    save();
    return token;
}

void Store::save()
{
    for (auto &[uid, student] : students) {
        if (!student.isChanged)
            continue;
        // QSaveFile writes beside the old file and replaces it only on commit, so a failed write
        // leaves the earlier state intact. Permissions are narrowed before the content goes in, as
        // it holds digests of secrets.
        QSaveFile file(QDir(folder).filePath(uid + ".json"));
        if (!file.open(QFile::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
            || file.write(QJsonDocument(student.document).toJson()) < 0 || !file.commit())
            qWarning("What student %s changed could not be kept: %s", qPrintable(uid), qPrintable(file.errorString()));
        student.isChanged = false;
    }
}

}
