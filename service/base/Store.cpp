#include "service/base/Store.h"

#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QUuid>

namespace service {
namespace {

QString withDates(const QString &text)
{
    static const QRegularExpression mark("@([+-]?\\d+)(?: (\\d\\d:\\d\\d))?( s)?@");
    QString result;
    qsizetype done = 0;
    for (const auto &match : mark.globalMatch(text)) {
        const QDate day = QDate::currentDate().addDays(match.captured(1).toInt());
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
    if (!file.open(QFile::ReadOnly))
        qFatal("There is no service/content/%s.json", qPrintable(name));
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(withDates(QString::fromUtf8(file.readAll())).toUtf8(), &error);
    if (document.isNull())
        qFatal("service/content/%s.json: %s at byte %d", qPrintable(name), qPrintable(error.errorString()),
               error.offset);
    return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
}

QString tokenDigest(const QString &token)
{
    return QCryptographicHash::hash(token.toUtf8(), QCryptographicHash::Sha256).toHex();
}

QJsonObject readState(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return {};
    const QJsonDocument document = QJsonDocument::fromJson(file.readAll());
    if (!document.isObject())
        folders::setAside(path);
    return document.object();
}

void writeState(const QString &path, Record &record)
{
    if (record.isChanged && folders::writeFile(path, QJsonDocument(record.document).toJson()))
        record.isChanged = false;
}

}

Store::Store(const QString &folder) : shared(readState(folder + "/shared.json")), folder(folder)
{
    // What students send each other lies below it, as do the servers' logs.
    if (!QFile::exists(folder) && QDir().mkpath(folder))
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QJsonArray written = content("people").toArray();
    for (const auto &document : written)
        add(document.toObject()).isChanged = false;
    for (const QString &name : QDir(folder).entryList({"person-*.json"}, QDir::Files))
        if (const Person person(readState(folder + "/" + name)); !person.uid().isEmpty())
            everybody[person.uid()] = person;
}

QJsonValue Store::content(const QString &name) const
{
    if (!contents.contains(name))
        contents[name] = readContent(name);
    return contents[name];
}

QJsonObject Store::item(const QString &list, const QString &id) const
{
    const QJsonArray items = content(list).toArray();
    for (const auto &item : items)
        if (item.toObject()["id"].toVariant().toString() == id)
            return item.toObject();
    return {};
}

QString Store::lessonAddress(const QString &id, const Person *viewer)
{
    return "{service}/lessons/" + id + (viewer ? "?viewer=" + viewer->viewerKey() : "");
}

QJsonValue Store::table(const QString &name) const
{
    const QString key = "basicdata/" + name;
    if (!contents.contains(key)) {
        const auto table = propertylist::read(":/basicdata/" + name + ".plist");
        contents[key] = QJsonValue::fromVariant(table ? table->toMap()["results"] : QVariant());
    }
    return contents[key];
}

QMap<QString, QString> Store::subjects() const
{
    QMap<QString, QString> names;
    const QJsonArray sections = table("Subject").toArray();
    for (const auto &section : sections)
        for (const auto &subject : section.toObject()["content"].toArray())
            names[subject.toObject()["ID"].toVariant().toString()] = subject.toObject()["Subject"].toString();
    return names;
}

QString Store::subjectId(const QString &subject) const
{
    for (const auto &[id, name] : subjects().asKeyValueRange())
        if (subject.startsWith(name))
            return id;
    return {};
}

QString Store::subjectName(const QString &id) const { return subjects().value(id); }

Person *Store::person(const QString &uid)
{
    const auto found = everybody.find(uid);
    return found == everybody.end() ? nullptr : &found->second;
}

Person *Store::with(const QString &key, const QString &value)
{
    for (auto &[uid, person] : everybody)
        if (!value.isEmpty() && person.text(key) == value)
            return &person;
    return nullptr;
}

Person *Store::withAccount(const QString &account)
{
    Person *person = with("mobile", account);
    return person ? person : with("email", account);
}

Person *Store::withUserCode(const QString &userCode) { return with("username", userCode); }

Person *Store::withToken(const QString &token) { return with("token", tokenDigest(token)); }

Person &Store::add(const QJsonObject &document)
{
    Person person(document);
    person.setSecret("pass", person.text("pass"));
    return everybody[person.uid()] = person;
}

QList<Person *> Store::people()
{
    QList<Person *> all;
    for (auto &[uid, person] : everybody)
        all.append(&person);
    return all;
}

QString Store::passwordToShow(const Person &person) const
{
    for (const auto &written : content("people").toArray()) {
        const QString password = written.toObject()["pass"].toString();
        if (written.toObject()["uid"] == person["uid"] && person.hasSecret("pass", password))
            return password;
    }
    return "(their own)";
}

QString Store::signIn(Person &person)
{
    const QString token = QUuid::createUuid().toString(QUuid::Id128);
    person.set("token", tokenDigest(token));
    save();
    return token;
}

void Store::save()
{
    writeState(folder + "/shared.json", shared);
    for (auto &[uid, person] : everybody)
        writeState(folder + "/person-" + uid + ".json", person);
}

}
