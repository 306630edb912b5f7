/*
 * Saves pictures and videos of the call through the manager and turns each outcome into a hint. A
 * snapshot ends either by the manager's answer or by the alarm, and both run the same closure. A
 * recording is bracketed by isRecording, which startRecording() sets from the manager's answer and
 * which stopRecording() and the destructor consult before they stop anything.
 */
#include "app/chat/calls/CallKeepsakes.h"

#include "messaging/calls/CPCallManager.h"
#include "platform/base/Relay.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

namespace {

constexpr std::chrono::seconds longestWait{5};
constexpr int aboveButtons = -80;

QDir folder(QStandardPaths::StandardLocation place)
{
    // The standard location may name a folder that does not exist yet, so mkpath(".") creates it
    // before a file goes there.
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
    // Milliseconds keep two quick snapshots apart, and dots stand where a time has colons, which
    // Windows forbids in file names.
    const QString name = QDateTime::currentDateTime().toString("yyyy-MM-dd-HH.mm.ss.zzz") + ".jpeg";
    const QString path = folder(QStandardPaths::PicturesLocation).filePath(name);
    // Cancelling comes first, so that an answer in time is not followed by the alarm's failure
    // hint.
    const std::function ended = [=, this](bool isSaved) {
        patience.cancel();
        if (isSaved)
            tellSaved(path);
        else
            hints::showError(text("call.snapshotFailed"));
    };
    patience.set(longestWait, [=] { ended(false); }); // it is the next picture that is saved, and none may come
    manager.takeRemotePicture(path, relayed(&patience, ended));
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
    // The flag is cleared before the manager is asked, so a second call returns here without a
    // hint.
    if (!std::exchange(isRecording, false))
        return;
    // An error with a path means that part of the video was kept, an error without one that
    // nothing was.
    const auto [path, error] = manager.videoStopRecord();
    if (error)
        hints::showError(text(path.isEmpty() ? "call.recordLost" : "call.recordCut"));
    else if (path.isEmpty())
        hints::showError(text("call.recordEmpty"));
    else
        tellSaved(path);
}
