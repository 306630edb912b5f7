#include "app/homework/papers/WordConversion.h"

#include "platform/base/Folders.h"

#include <QFileInfo>
#include <QStandardPaths>
#include <QUrl>

#include <csignal>

#include <unistd.h>

using namespace std::chrono_literals;

namespace {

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
    connect(&office, &QProcess::finished, this, &WordConversion::finish);
    const auto errorOccurred = [this](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            emit finished(false);
    };
    connect(&office, &QProcess::errorOccurred, this, errorOccurred, Qt::QueuedConnection);
    patience.callOnTimeout(this, &WordConversion::stop);
    patience.setSingleShot(true);
    patience.start(90s);

    // With the student's own profile, an office that is open would be given the order and ignore it.
    const QString profile = "-env:UserInstallation=" + QUrl::fromLocalFile(folder.filePath("profile")).toEncoded();
    office.setChildProcessModifier([] { setsid(); });
    office.start(folder.isValid() ? program() : QString(),
                 {profile, "--headless", "--convert-to", "pdf", "--outdir", folder.path(), document});
}

WordConversion::~WordConversion()
{
    office.disconnect(this);
    stop();
    office.waitForFinished();
}

// The whole group: the program that was started only starts the one that works.
void WordConversion::stop()
{
    if (const auto leader = pid_t(office.processId()); leader > 0) {
        kill(-leader, SIGKILL);
        office.kill();
    }
}

void WordConversion::finish()
{
    const bool hasEndedWell = office.exitStatus() == QProcess::NormalExit && office.exitCode() == 0;
    emit finished(hasEndedWell && QFile::rename(folder.filePath(pdfName(document)), pdfOf(document)));
}
