#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/ui/diagnosis/BKUncaughtExceptionHandler.h"
#include "classroom/ui/diagnosis/FileUtil.h"
#include "classroom/ui/diagnosis/packing.h"
#include "platform/base/Folders.h"
#include "platform/base/UserDefaults.h"

#include <QDir>
#include <QRegularExpression>

#include <fcntl.h>
#include <unistd.h>

namespace {

const QByteArray boundary = "TovaniDiagnosis7f3c9a1e5b2d48c6a0e4";
constexpr qint64 longestLog = 2 << 20;

void keepAsNewest(const QString &zip)
{
    if (zip.isEmpty())
        return;
    UserDefaults::standard().set("currentUplaodFile", zip);
    UserDefaults::standard().synchronize();
}

// Each stream of the output, and where it went before it was redirected.
std::array<std::pair<int, int>, 2> outputs{{{STDOUT_FILENO, -1}, {STDERR_FILENO, -1}}};

void sendOutputTo(const QString &path)
{
    const int log = open(QFile::encodeName(path), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (log < 0)
        return qErrnoWarning("The log file cannot be opened");
    std::fflush(nullptr);
    for (auto &[stream, before] : outputs) {
        if (before < 0)
            before = fcntl(stream, F_DUPFD_CLOEXEC, 0);
        dup2(log, stream);
    }
    if (log > STDERR_FILENO)
        close(log);
}

QByteArray form(const QString &fileName, const QByteArray &zip)
{
    const auto part = [](const QByteArray &disposition, const QByteArray &content) -> QByteArray {
        return "--" + boundary + "\r\nContent-Disposition: form-data; " + disposition + "\r\n\r\n" + content + "\r\n";
    };
    return part("name=\"file1\"; filename=\"" + fileName.toUtf8() + "\"\r\nContent-Type: application/octet-stream", zip)
        + part("name=\"value\"", "test") + part("name=\"Upload\"", "submit") + "--" + boundary + "--\r\n";
}

QString withoutControls(QString text)
{
    static const QRegularExpression notInXml(R"([\x00-\x08\x0b\x0c\x0e-\x1f])");
    return text.remove(notInXml);
}

QString cdata(const QString &text)
{
    return "<![CDATA[" + withoutControls(text).replace("]]>", "]]]]><![CDATA[>") + "]]>";
}

}

BKDiagnosisInfo &BKDiagnosisInfo::shareInstance()
{
    static BKDiagnosisInfo &shared = *new BKDiagnosisInfo; // for good: its thread must not be waited for at the exit
    return shared;
}

BKDiagnosisInfo::BKDiagnosisInfo()
{
    logWatch.setInterval(std::chrono::minutes(1));
    logWatch.callOnTimeout(this, [this] {
        if (QFileInfo(appLogFilePath).size() > longestLog)
            redirectNSlogToDocumentFolder();
    });
}

void BKDiagnosisInfo::redirectNSlogToDocumentFolder()
{
    const QString folder = FileUtil::getDiagnosisRootFilePath(), stamp = FileUtil::unusedStamp("app-", ".log");
    BKUncaughtExceptionHandler::noteRecordedCrashes();
    const QStringList earlier = FileUtil::getAllHistoryLogInDir(folder);
    UserDefaults::standard().set("currentDate", stamp);
    appLogFilePath = folder + "/app-" + stamp + ".log";
    sendOutputTo(appLogFilePath);
    queue.async([=, this, report = BKReport()] {
        FileUtil::clearHistoryZipInDirOutDate(folder);
        const QString zip = packing::packLog(report, earlier);
        QMetaObject::invokeMethod(this, [zip] { keepAsNewest(zip); });
    });
    logWatch.start();
    BKUncaughtExceptionHandler::InstallUncaughtExceptionHandler();
}

void BKDiagnosisInfo::restoreOutput()
{
    logWatch.stop();
    std::fflush(nullptr);
    for (auto &[stream, before] : outputs)
        if (before >= 0 && dup2(before, stream) == stream)
            close(std::exchange(before, -1));
}

void BKDiagnosisInfo::forget()
{
    for (const char *key : {"currentUplaodFile", "currentDate", "uploadUrl"})
        UserDefaults::standard().remove(key);
    // After a packing that is under way.
    if (QDir folder(folders::documents() + "/Diagnosis"); folder.exists())
        shareInstance().queue.async([folder]() mutable { folder.removeRecursively(); });
}

void BKDiagnosisInfo::ReportDiagonse()
{
    BKUncaughtExceptionHandler::noteRecordedCrashes();
    std::fflush(nullptr);
    queue.async([this, report = BKReport()] {
        const QString zip = packing::activePackLog(report);
        const QByteArray bytes = zip.isEmpty() ? QByteArray() : folders::readFile(zip);
        QMetaObject::invokeMethod(this, [=, this] { uploadDiagnosisInfo(zip, bytes); });
    });
}

void BKDiagnosisInfo::uploadDiagnosisInfo(const QString &path, const QByteArray &zip)
{
    keepAsNewest(path);
    if (zip.isEmpty())
        return emit upLoadResult(false, "The logs could not be packed");
    WebPost{.url = UserDefaults::standard().text("diagnoseUploadUrl"),
            .body = form(QFileInfo(path).fileName(), zip),
            .type = "multipart/form-data; boundary=" + boundary,
            .timeout = std::chrono::minutes(1)}
        .send(this, std::bind_front(&BKDiagnosisInfo::uploaded, this, path));
}

// By now another zip may be the newest, and that one is not sent yet.
void BKDiagnosisInfo::uploaded(const QString &path, const WebPost::Answer &answer)
{
    if (answer.status / 100 != 2) {
        UC_LOG(Warn, "The diagnosis was not accepted, status=" << answer.status);
        return emit upLoadResult(false, answer.error);
    }
    UserDefaults::standard().set("uploadUrl", QString::fromUtf8(answer.body));
    postXmlInforToWebApiUrl(QFileInfo(path).fileName());
    queue.async([this, path] {
        QFile::remove(path);
        QMetaObject::invokeMethod(this, [this] { emit upLoadResult(true, {}); });
    });
}

void BKDiagnosisInfo::postXmlInforToWebApiUrl(const QString &fileName)
{
    const UserDefaults &kept = UserDefaults::standard();
    const QStringList pieces{
        R"(<?xml version="1.0" encoding="UTF-8"?>)",
        QString(R"(<clientDiagnosis siteid="%1" userid="%2" confid="%3">)")
            .arg(QString::number(kept.integer("SiteID")), QString::number(kept.text("MyID").toULongLong()),
                 withoutControls(kept.text("confId")).toHtmlEscaped()),
        "<username>" + cdata(kept.text("userName")) + "</username>",
        "<desc>" + cdata(fileName) + "</desc>",
        "<file type=\"log\">" + cdata(kept.text("uploadUrl")) + "</file>",
        "</clientDiagnosis>",
    };
    WebPost{kept.text("WebApiUrl"), pieces.join(QString(26, ' ')).toUtf8()}.send(this, [](const WebPost::Answer &) {});
}
