#include "service/Files.h"

#include "platform/base/Folders.h"
#include "service/HomeworkDesk.h"
#include "service/WordDocument.h"

#include <QDir>
#include <QFile>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QUuid>

namespace service {
namespace {

/// The bytes, or those from where the asker's "Range: bytes=2048-" begins.
Response bytes(const Request &request, const QByteArray &data, const QByteArray &type)
{
    static const QRegularExpression range("^bytes=(\\d+)-$");
    const auto match = range.match(request.headers["range"]);
    if (!match.hasMatch())
        return {200, data, type};
    const qint64 from = match.captured(1).toLongLong();
    return from < data.size() ? Response{206, data.sliced(from), type} : Response{416, "", type};
}

Response file(const Request &request, const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return NotFound;
    const QByteArray data = file.readAll();
    return bytes(request, data, QMimeDatabase().mimeTypeForFileNameAndData(path, data).name().toUtf8());
}

/// Clients name neither file nor type truly, so both come from the data.
Response upload(const Request &request, World &world)
{
    if (!world.store.withToken(request["token"]))
        return json({{"err_no", 2100}, {"err_msg", "您还没有登录，请先登录"}});
    if (request.files.isEmpty())
        return json({{"err_no", 1000}, {"err_msg", "没有收到文件"}});
    const QByteArray data = request.files[0].data;
    const QString name = QUuid::createUuid().toString(QUuid::Id128) + "."
        + QMimeDatabase().mimeTypeForData(data).preferredSuffix();
    QFile file(world.store.folder + "/files/" + name);
    if (!QDir(world.store.folder).mkpath("files") || !file.open(QFile::WriteOnly) || file.write(data) != data.size())
        return json({{"err_no", 1000}, {"err_msg", "文件保存失败"}});
    return json(
        {{"err_no", 0}, {"err_msg", "success"}, {"results", QJsonObject{{"url", world.address + "/files/" + name}}}});
}

/// The Word document of a homework or paper.
Response document(const Request &request, const World &world)
{
    const QString id = request.path.section('/', -1).section('.', 0, 0);
    const QJsonObject homework = world.store.item("homework", id),
                      paper = homework.isEmpty() ? world.store.item("papers", id) : homework;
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
    return bytes(request, wordDocument(paper[homework.isEmpty() ? "paper_name" : "name"].toString(), lines),
                 "application/vnd.openxmlformats-officedocument.wordprocessingml.document");
}

Response lesson(const Request &request, const World &world)
{
    const QJsonObject lesson = world.store.item("lessons", request.path.section('/', -1));
    QFile page(":/service/pages/lesson.html");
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
    for (const char *folder : {"/pictures/", "/pages/", "/books/"})
        server.handlers[folder] = [](const Request &request) {
            return request.path.contains("..") ? NotFound : file(request, ":/service" + request.path);
        };
    server.handlers["/files/"] = [&](const Request &request) {
        const QString name = request.path.section('/', -1);
        return folders::isPlainName(name) ? file(request, world.store.folder + "/files/" + name) : NotFound;
    };
    server.handlers["/upload"] = server.handlers["/upload/upload4tutor"]
        = [&](const Request &request) { return upload(request, world); };
    server.handlers["/documents/"] = [&](const Request &request) { return document(request, world); };
    server.handlers["/lessons/"] = [&](const Request &request) { return lesson(request, world); };
}

}
