#include "service/WordDocument.h"

#include <minizip/zip.h>

#include <QFile>
#include <QTemporaryDir>

namespace service {
namespace {

const QByteArray Declaration = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>)";

const QByteArray ContentTypes = Declaration
    + R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)"
      R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)"
      R"(<Override PartName="/word/document.xml" )"
      R"(ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>)";

const QByteArray Relations = Declaration
    + R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" )"
      R"(Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" )"
      R"(Target="word/document.xml"/></Relationships>)";

QString paragraph(const QString &text, const QString &style = {})
{
    return "<w:p><w:r><w:rPr>" + style + "</w:rPr><w:t xml:space=\"preserve\">" + text.toHtmlEscaped()
           + "</w:t></w:r></w:p>";
}

void add(zipFile archive, const char *name, const QByteArray &content)
{
    zipOpenNewFileInZip(archive, name, nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_DEFAULT_COMPRESSION);
    zipWriteInFileInZip(archive, content.data(), unsigned(content.size()));
    zipCloseFileInZip(archive);
}

}

QByteArray wordDocument(const QString &heading, const QStringList &paragraphs)
{
    QString body = paragraph(heading, R"(<w:b/><w:sz w:val="32"/>)");
    for (const QString &text : paragraphs)
        body += paragraph(text);
    const QByteArray document =
        Declaration + R"(<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>)"
        + body.toUtf8() + "</w:body></w:document>";

    const QTemporaryDir folder;
    const QString path = folder.filePath("document.docx");
    const zipFile archive = zipOpen(path.toUtf8(), APPEND_STATUS_CREATE);
    if (!archive)
        return {};
    add(archive, "[Content_Types].xml", ContentTypes);
    add(archive, "_rels/.rels", Relations);
    add(archive, "word/document.xml", document);
    zipClose(archive, nullptr);
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

}
