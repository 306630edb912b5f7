#pragma once

#include "classroom/ui/launch/WebPost.h"
#include "platform/base/WorkQueue.h"

#include <QTimer>

/// Keeps the process's output and its crashes in the folder Diagnosis, and sends them to the classroom's service when
/// that asks for them. For the window's thread.
class BKDiagnosisInfo : public QObject
{
    Q_OBJECT

public:
    static BKDiagnosisInfo &shareInstance();

    /// Sends standard output and standard error to a new log, now and whenever that one has grown long, packs the
    /// earlier ones in the background, and installs the crash handler.
    void redirectNSlogToDocumentFolder();
    /// Sends both to where they went before.
    void restoreOutput();

    /// Packs and uploads in the background. What the service has not accepted goes with the next diagnosis.
    void ReportDiagonse();
    void activeGetLog() { ReportDiagonse(); }

    /// Removes every log and every package. Nothing happens where there are none.
    static void forget();

signals:
    void upLoadResult(bool success, const QString &message);

private:
    BKDiagnosisInfo();

    void uploadDiagnosisInfo(const QString &path, const QByteArray &zip);
    void uploaded(const QString &path, const WebPost::Answer &answer);
    void postXmlInforToWebApiUrl(const QString &fileName);

    WorkQueue queue{"log"};
    QString appLogFilePath;
    QTimer logWatch{this};
};
