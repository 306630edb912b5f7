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

// A4 with narrow margins, in twentieths of a point.
const QByteArray Page = R"(<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>)"
                        R"(<w:pgMar w:top="900" w:right="900" w:bottom="900" w:left="900"/></w:sectPr>)";

QString paragraph(const QString &text, const QString &style = R"(<w:sz w:val="30"/>)")
{
    return "<w:p><w:pPr><w:spacing w:after=\"140\"/></w:pPr><w:r><w:rPr>" + style
        + "</w:rPr><w:t xml:space=\"preserve\">" + text.toHtmlEscaped() + "</w:t></w:r></w:p>";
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
    QString body = paragraph(heading, R"(<w:b/><w:sz w:val="40"/>)");
    for (const QString &text : paragraphs)
        body += paragraph(text);
    const QByteArray document = Declaration
        + R"(<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>)"
        + body.toUtf8() + Page + "</w:body></w:document>";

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
