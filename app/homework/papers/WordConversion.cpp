#include "app/homework/papers/WordConversion.h"

#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Zip.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr auto longestConversion = 90s;
constexpr qint64 mostUnpacked = 256 * 1024 * 1024;

// What an office may do for a stranger's document: nothing but read it. Left alone, it fetches what the document links
// to, and shows other files of this machine. In a profile that is new to its version it first tests its graphics, which
// takes longer than the document.
constexpr char settings[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry"><item oor:path="/org.openoffice.Office.Common/Security/Scripting">
<prop oor:name="BlockUntrustedRefererLinks" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableMacrosExecution" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableActiveContent" oor:op="fuse"><value>true</value></prop>
</item><item oor:path="/org.openoffice.Setup/Product">
<prop oor:name="ooSetupLastVersion" oor:op="fuse"><value>99.0</value></prop>
</item></oor:items>
)";

QString program()
{
    const QString found = QStandardPaths::findExecutable("soffice");
    return found.isEmpty() ? QStandardPaths::findExecutable("libreoffice") : found;
}

bool isOfOldWord(const QString &document)
{
    const QByteArray mark("\xD0\xCF\x11\xE0");
    QFile file(document);
    return file.open(QIODevice::ReadOnly) && file.read(mark.size()) == mark;
}

// LibreOffice leaves the dots below characters ("下列加点字……") out of a PDF, but not a dotted line. A document with
// such dots gets a copy with such lines, of the same name, in the folder.
bool drawDots(const QString &document, const QString &folder)
{
    const QString unpacked = folder + "/unpacked";
    if (!zip::unpack(document, unpacked, mostUnpacked))
        return false;
    bool hasDots = false;
    QList<zip::Entry> entries;
    for (const QString &path : zip::allFilesAtPath(unpacked)) {
        entries.append({path, path.mid(unpacked.size() + 1)});
        if (!path.endsWith(".xml"))
            continue;
        const QByteArray before = folders::readFile(path);
        QByteArray text = before;
        for (const char *mark : {"dot", "underDot", "comma", "circle"})
            text.replace(QByteArray("<w:em w:val=\"") + mark + "\"/>", R"(<w:u w:val="dottedHeavy"/>)");
        if (text == before)
            continue;
        hasDots = true;
        if (!folders::writeFile(path, text))
            return false;
    }
    return hasDots && zip::pack(folder + "/" + QFileInfo(document).fileName(), entries);
}

QString pdfName(const QString &document) { return QFileInfo(document).completeBaseName() + ".pdf"; }

}

bool WordConversion::isPossible() { return !program().isEmpty(); }

QString WordConversion::pdfOf(const QString &document) { return folders::caches() + "/paper-" + pdfName(document); }

WordConversion::WordConversion(const QString &document, QObject *owner)
    : QObject(owner), document(document), folder(std::make_shared<QTemporaryDir>(folders::caches() + "/office-XXXXXX"))
{
    const QString newer = folder->filePath(QFileInfo(document).completeBaseName() + ".docx");
    if (isOfOldWord(document))
        convert(document, "docx", [=, this](bool) { convertWithDots(newer); });
    else
        convertWithDots(document);
}

// Without dots, it is the document itself that becomes a PDF.
void WordConversion::convertWithDots(const QString &paper)
{
    const QString copy = folder->filePath(QFileInfo(paper).fileName());
    inBackground([paper, folder = folder] { return drawDots(paper, folder->path()); }, this,
                 [=, this](bool hasDots) {
                     convert(hasDots ? copy : document, "pdf", [this](bool success) { finish(success); });
                 });
}

void WordConversion::convert(const QString &paper, const QString &kind, const std::function<void(bool)> &done)
{
    // With the student's own profile, an office that is open would be given the order and ignore it.
    const QString profile = folder->filePath("profile");
    const bool isReady = folder->isValid() && QDir(profile).mkpath("user")
        && folders::writeFile(profile + "/user/registrymodifications.xcu", settings);
    const QString option = "-env:UserInstallation=" + QUrl::fromLocalFile(profile).toEncoded();
    offices.push_back(std::make_unique<ReadingProgram>(
        "/usr/bin/env", // what an office leaves behind that had to be ended goes with the folder
        QStringList{"TMPDIR=" + folder->path(), isReady ? program() : QString(), option, "--headless", "--convert-to",
                    kind, "--outdir", folder->path(), paper},
        longestConversion));
    connect(offices.back().get(), &ReadingProgram::ended, this, done);
}

void WordConversion::finish(bool success)
{
    emit finished(success && QFile::rename(folder->filePath(pdfName(document)), pdfOf(document)));
}
