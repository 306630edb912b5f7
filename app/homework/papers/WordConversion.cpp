#include "app/homework/papers/WordConversion.h"

#include "platform/base/Folders.h"
#include "platform/base/Module.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr auto longestConversion = 90s;

// What an office may do for a stranger's document: nothing but read it. Left alone, it fetches what the document links
// to, and shows other files of this machine.
constexpr char settings[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry"><item oor:path="/org.openoffice.Office.Common/Security/Scripting">
<prop oor:name="BlockUntrustedRefererLinks" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableMacrosExecution" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableActiveContent" oor:op="fuse"><value>true</value></prop>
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

QString pdfName(const QString &document) { return QFileInfo(document).completeBaseName() + ".pdf"; }

}

bool WordConversion::isPossible() { return !program().isEmpty(); }

QString WordConversion::pdfOf(const QString &document) { return folders::caches() + "/paper-" + pdfName(document); }

WordConversion::WordConversion(const QString &document, QObject *owner)
    : QObject(owner), document(document), folder(folders::caches() + "/office-XXXXXX")
{
    const QString newer = folder.filePath(QFileInfo(document).completeBaseName() + ".docx");
    if (isOfOldWord(document))
        convert(document, "docx", [=, this](bool) { convertWithDots(newer); });
    else
        convertWithDots(document);
}

// Without dots, it is the document itself that becomes a PDF.
void WordConversion::convertWithDots(const QString &paper)
{
    const QString copy = folder.filePath(QFileInfo(paper).fileName());
    run(modules::program("tovani-dots"), {paper, folder.path()}, [=, this](bool hasDots) {
        convert(hasDots ? copy : document, "pdf", [this](bool success) { finish(success); });
    });
}

void WordConversion::convert(const QString &paper, const QString &kind, const std::function<void(bool)> &done)
{
    // With the student's own profile, an office that is open would be given the order and ignore it.
    const QString profile = folder.filePath("profile");
    const bool isReady = folder.isValid() && QDir(profile).mkpath("user")
        && folders::writeFile(profile + "/user/registrymodifications.xcu", settings);
    const QString option = "-env:UserInstallation=" + QUrl::fromLocalFile(profile).toEncoded();
    run("/usr/bin/env", // what an office leaves behind that had to be ended goes with the folder
        {"TMPDIR=" + folder.path(), isReady ? program() : QString(), option, "--headless", "--convert-to", kind,
         "--outdir", folder.path(), paper},
        done);
}

void WordConversion::run(const QString &program, const QStringList &arguments, const std::function<void(bool)> &done)
{
    programs.push_back(std::make_unique<ReadingProgram>(program, arguments, longestConversion));
    connect(programs.back().get(), &ReadingProgram::ended, this, done);
}

void WordConversion::finish(bool success)
{
    emit finished(success && QFile::rename(folder.filePath(pdfName(document)), pdfOf(document)));
}
