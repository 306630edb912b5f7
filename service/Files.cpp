#include "service/Files.h"

#include "platform/base/Folders.h"
#include "service/WordDocument.h"

#include <QFile>
#include <QMimeDatabase>
#include <QRegularExpression>

namespace service {
namespace {

// The bytes, or those from where the asker's "Range: bytes=2048-" begins.
Response bytes(const Request &request, const QByteArray &data, const QByteArray &type)
{
    static const QRegularExpression range("^bytes=(\\d+)-$");
    const auto match = range.match(request.headers["range"]);
    if (!match.hasMatch())
        return {200, data, type};
    const qint64 from = match.captured(1).toLongLong();
    if (from >= data.size())
        return {416, "", type};
    const QString sent = QString("bytes %1-%2/%3").arg(from).arg(data.size() - 1).arg(data.size());
    return {206, data.sliced(from), type, sent.toUtf8()};
}

Response file(const Request &request, const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return NotFound;
    const QByteArray data = file.readAll();
    return bytes(request, data, QMimeDatabase().mimeTypeForFileNameAndData(path, data).name().toUtf8());
}

// The Word document of a homework or paper.
Response document(const Request &request, const World &world)
{
    const QString id = request.path.section('/', -1).section('.', 0, 0);
    QJsonObject paper = world.store.item("homework", id);
    if (paper.isEmpty())
        paper = world.store.item("papers", id);
    if (paper.isEmpty())
        return NotFound;
    const QStringList ids = paper.contains("questions") ? paper["questions"].toVariant().toStringList()
                                                        : world.questions.idsOf(paper["subject"].toString());
    QStringList lines;
    for (int index = 0; index < ids.size(); ++index) {
        QStringList question = world.questions.printed(ids[index]);
        question[0].prepend(QString("%1. ").arg(index + 1));
        lines += question;
    }
    return bytes(request, wordDocument(paper[paper.contains("name") ? "name" : "paper_name"].toString(), lines),
                 "application/vnd.openxmlformats-officedocument.wordprocessingml.document");
}

// Whether the lesson is free, or was bought by the student whose key the address carries.
bool isOpen(const QJsonObject &lesson, const QString &viewer, World &world)
{
    const auto hasBought = [&](const Person *person) {
        return !viewer.isEmpty() && person->viewerKey() == viewer
            && person->table("lessons").contains(lesson["id"].toString());
    };
    return Money::of(lesson["price"]) == Money() || std::ranges::any_of(world.store.people(), hasBought);
}

Response lesson(const Request &request, World &world)
{
    const QJsonObject lesson = world.store.item("lessons", request.path.section('/', -1));
    QFile page(isOpen(lesson, request["viewer"], world) ? ":/service/pages/lesson.html"
                                                        : ":/service/pages/lesson-offer.html");
    if (lesson.isEmpty() || !page.open(QFile::ReadOnly))
        return NotFound;
    QByteArray html = page.readAll();
    for (const QString &key : lesson.keys())
        html.replace("{" + key.toUtf8() + "}", lesson[key].toVariant().toString().toHtmlEscaped().toUtf8());
    return {200, html, "text/html; charset=utf-8"};
}

}

void serveFiles(HttpServer &server, World &world)
{
    for (const char *folder : {"/pictures/", "/pages/", "/books/", "/recordings/"})
        server.handlers[folder] = [](const Request &request) {
            return request.path.contains("..") ? NotFound : file(request, ":/service" + request.path);
        };
    server.handlers["/files/"] = [&](const Request &request) {
        const QString name = request.path.section('/', -1);
        return folders::isPlainName(name) ? file(request, world.store.folder + "/files/" + name) : NotFound;
    };
    server.handlers["/common/download_app_select"] = [](const Request &request) {
        return file(request, ":/service/pages/site.html");
    };
    server.handlers["/documents/"] = [&](const Request &request) { return document(request, world); };
    server.handlers["/lessons/"] = [&](const Request &request) { return lesson(request, world); };
}

}
