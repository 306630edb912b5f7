#include "app/homework/papers/WordConversion.h"

#include "platform/base/Folders.h"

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

QString pdfName(const QString &document) { return QFileInfo(document).completeBaseName() + ".pdf"; }

}

bool WordConversion::isPossible() { return !program().isEmpty(); }

QString WordConversion::pdfOf(const QString &document) { return folders::caches() + "/preview-" + pdfName(document); }

WordConversion::WordConversion(const QString &document, QObject *owner)
    : QObject(owner), document(document), folder(folders::caches() + "/office-XXXXXX")
{
    // With the student's own profile, an office that is open would be given the order and ignore it.
    const QString profile = folder.filePath("profile");
    const bool isReady = folder.isValid() && QDir(profile).mkpath("user")
        && folders::writeFile(profile + "/user/registrymodifications.xcu", settings);
    const QString option = "-env:UserInstallation=" + QUrl::fromLocalFile(profile).toEncoded();
    office = std::make_unique<ReadingProgram>(
        "/usr/bin/env", // what an office leaves behind that had to be ended goes with the folder
        QStringList{"TMPDIR=" + folder.path(), isReady ? program() : QString(), option, "--headless", "--convert-to",
                    "pdf", "--outdir", folder.path(), document},
        longestConversion);
    connect(office.get(), &ReadingProgram::ended, this, &WordConversion::finish);
}

void WordConversion::finish(bool success)
{
    emit finished(success && QFile::rename(folder.filePath(pdfName(document)), pdfOf(document)));
}
