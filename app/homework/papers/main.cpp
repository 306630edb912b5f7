#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QFileInfo>
#include <QRegularExpression>

// tovani-dots DOCUMENT FOLDER: LibreOffice leaves the dots below characters ("下列加点字……") out of a PDF, but not a
// dotted line. A Word document with such dots gets a copy with such lines, of the same name, in the folder.
int main(int argc, char **argv)
{
    constexpr qint64 mostUnpacked = 64 * 1024 * 1024;
    if (argc != 3)
        return 1;
    const QString document = QFile::decodeName(argv[1]), folder = QFile::decodeName(argv[2]);
    const QString unpacked = folder + "/unpacked";
    if (!zip::unpack(document, unpacked, mostUnpacked))
        return 1;

    static const QRegularExpression dots(R"(<w:em\s+w:val="(?!none")\w+"\s*(/>|></w:em>))");
    bool hasDots = false;
    QList<zip::Entry> entries;
    for (const QString &path : zip::allFilesAtPath(unpacked)) {
        entries.append({path, path.mid(unpacked.size() + 1)});
        const QString text = path.endsWith(".xml") ? QString::fromLatin1(folders::readFile(path)) : QString();
        if (!text.contains(dots))
            continue;
        hasDots = true;
        if (!folders::writeFile(path, QString(text).replace(dots, R"(<w:u w:val="dottedHeavy"/>)").toLatin1()))
            return 1;
    }
    return hasDots && zip::pack(folder + "/" + QFileInfo(document).fileName(), entries) ? 0 : 1;
}
