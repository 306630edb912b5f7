/*
 * Wraps a heading and paragraphs in WordprocessingML, writes the three parts of the package to a
 * temporary folder, zips them and returns the bytes. A part that cannot be written, or a failed
 * packing, gives an empty array.
 */
#include "service/WordDocument.h"

#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QTemporaryDir>

namespace service {
namespace {

// The constants below are joined from this one at program start, in the order they stand, so it
// must come first.
const QByteArray Declaration = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>)";

const QByteArray ContentTypes = Declaration
    + R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)"
      R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>)"
      R"(<Override PartName="/word/document.xml" )"
      R"(ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>)";

// The target must equal the name under which the text is packed below, since a reader finds the
// document through it.
const QByteArray Relations = Declaration
    + R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" )"
      R"(Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" )"
      R"(Target="word/document.xml"/></Relationships>)";

// A4 with narrow margins, in twentieths of a point.
const QByteArray Page = R"(<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>)"
                        R"(<w:pgMar w:top="900" w:right="900" w:bottom="900" w:left="900"/></w:sectPr>)";

// The style is put in as markup, unescaped. Sizes count half points, so 30 is 15 points and the
// heading's 40 is 20.
QString paragraph(const QString &text, const QString &style = R"(<w:sz w:val="30"/>)")
{
    // Escaping keeps "<" and "&" in a text from breaking the XML, and "preserve" keeps spaces at
    // its ends.
    return "<w:p><w:pPr><w:spacing w:after=\"140\"/></w:pPr><w:r><w:rPr>" + style
        + "</w:rPr><w:t xml:space=\"preserve\">" + text.toHtmlEscaped() + "</w:t></w:r></w:p>";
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

    // Deletes itself with its files on return, so the packed document has to be read before that.
    const QTemporaryDir folder;
    QList<zip::Entry> entries;
    for (const auto &[name, content] : {std::pair{"[Content_Types].xml", ContentTypes},
                                        {"_rels/.rels", Relations},
                                        {"word/document.xml", document}}) {
        // On disk the parts are called 0, 1 and 2, which spares creating the subfolders that their
        // names in the package contain.
        entries.append({folder.filePath(QString::number(entries.size())), name});
        if (!folders::writeFile(entries.last().path, content))
            return {};
    }
    const QString path = folder.filePath("document.docx");
    return zip::pack(path, entries) ? folders::readFile(path) : QByteArray();
}

}
