#include "app/common/utils/SystemPrograms.h"

#include <QProcess>

#include <unistd.h>

void handOver(const QString &tool, const QStringList &arguments, const Listener<QString> &failed)
{
    auto *process = new QProcess; // its own owner: any other would take the student's program down with it
    const auto end = [=](bool success) {
        process->deleteLater();
        if (!success)
            failed(tool);
    };
    QObject::connect(process, &QProcess::finished, process,
                     [=](int code, QProcess::ExitStatus status) { end(status == QProcess::NormalExit && code == 0); });
    const auto errorOccurred = [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            end(false);
    };
    QObject::connect(process, &QProcess::errorOccurred, process, errorOccurred, Qt::QueuedConnection);
    process->setStandardInputFile(QProcess::nullDevice());
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(QProcess::nullDevice());
    process->setChildProcessModifier([] { setsid(); });
    process->start(tool, arguments);
}
