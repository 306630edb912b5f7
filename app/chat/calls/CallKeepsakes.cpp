#include "app/chat/calls/CallKeepsakes.h"

#include "messaging/calls/CPCallManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

namespace {

constexpr std::chrono::milliseconds betweenLooks{100};
constexpr int mostLooks = 50;
constexpr int aboveButtons = -80;

QDir folder(QStandardPaths::StandardLocation place)
{
    const QDir folder(QStandardPaths::writableLocation(place));
    folder.mkpath(".");
    return folder;
}

void tellSaved(const QString &path)
{
    hints::showText(text("call.saved").arg(QFileInfo(path).dir().dirName()), aboveButtons);
}

}

CallKeepsakes::~CallKeepsakes()
{
    if (isRecording)
        manager.videoStopRecord();
}

void CallKeepsakes::takeSnapshot()
{
    const QString name = QDateTime::currentDateTime().toString("yyyy-MM-dd-HH.mm.ss.zzz") + ".jpeg";
    const QString path = folder(QStandardPaths::PicturesLocation).filePath(name);
    manager.takeRemotePicture(path);
    awaitSnapshot(path, mostLooks);
}

/// It is the next picture that is saved, and none may come.
void CallKeepsakes::awaitSnapshot(const QString &path, int looks)
{
    if (QFile::exists(path))
        tellSaved(path);
    else if (looks == 0)
        hints::showError(text("call.snapshotFailed"));
    else
        snapshotLook.set(betweenLooks, [=, this] { awaitSnapshot(path, looks - 1); });
}

bool CallKeepsakes::startRecording()
{
    isRecording = manager.videoStartRecord(folder(QStandardPaths::MoviesLocation).path());
    if (!isRecording)
        hints::showError(text("call.recordFailed"));
    return isRecording;
}

void CallKeepsakes::stopRecording()
{
    if (!std::exchange(isRecording, false))
        return;
    if (const QString path = manager.videoStopRecord(); !path.isEmpty())
        tellSaved(path);
    else
        hints::showError(text("call.recordEmpty"));
}
