#include "app/chat/screen/MessageOpener.h"

#include "app/chat/location/LocationViewController.h"
#include "app/chat/screen/ChatHistory.h"
#include "app/chat/viewers/MessageReadManager.h"
#include "app/chat/viewers/WholeTextViewController.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "app/session/Destinations.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureThreads.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"

#include <QDesktopServices>
#include <QFile>

namespace {

using Status = CPAttachmentDownloadStatus;

MessageReadManager &readManager() { return MessageReadManager::defaultManager(); }

// A file comes to its place only when it is whole. It may have gone since, whatever its state says.
bool isHere(const CPChatFile &file) { return QFile::exists(file.localPath); }

}

MessageOpener::MessageOpener(ViewController &screen, ChatTable &table, ChatHistory &history)
    : QObject(&screen), screen(screen), table(table), history(history)
{
}

void MessageOpener::open(const RouterEvent &event)
{
    const MessageModelPtr &model = event.message;
    switch (event.name) {
    case RouterEvent::TextURLTap:
        if (!QDesktopServices::openUrl(event.url))
            hints::showError(text("message.linkFail"));
        return;
    case RouterEvent::WholeTextTap: return screen.navigation()->push(new WholeTextViewController(model->content));
    case RouterEvent::AudioBubbleTap: return chatAudioCellBubblePressed(model);
    case RouterEvent::ImageBubbleTap: return chatImageCellBubblePressed(model);
    case RouterEvent::VideoTap: return chatVideoCellPressed(model);
    case RouterEvent::ResendButtonTap: return history.resendMessage(model->message);
    case RouterEvent::LocationBubbleTap:
        return screen.navigation()->push(
            new LocationViewController({model->location.latitude, model->location.longitude}, model->content));
    }
}

void MessageOpener::chatAudioCellBubblePressed(const MessageModelPtr &model)
{
    if (const CPChatFile file = model->file(); !isHere(file) && !model->isPlaying) {
        if (file.attachmentDownloadStatus != Status::Downloading)
            history.fetchVoice(model->message);
        return hints::showText(text("message.downloadingAudio"));
    }
    history.acknowledgeOpened(model->message);
    const bool starts = readManager().prepareMessageAudioModel(model);
    table.reload();
    if (!starts)
        return;
    CPCDDeviceManager::sharedInstance().asyncPlayingWithPath(model->file().localPath, this,
                                                             [this](const std::optional<VoiceError> &error) {
                                                                 stopVoice();
                                                                 if (error)
                                                                     hints::showError(error->text);
                                                             });
}

void MessageOpener::stopVoice()
{
    if (const MessageModelPtr playing = readManager().stopMessageAudioModel()) {
        CPCDDeviceManager::sharedInstance().stopPlaying();
        table.reloadMessage(playing->message);
    }
}

void MessageOpener::chatImageCellBubblePressed(const MessageModelPtr &model)
{
    const bool isImage = model->type == CPMessageBodyType::Image;
    const auto open = [=, this] {
        withFile(model, "message.downloadingImage", "message.imageFail", [=, this] { showImage(model); });
    };
    // What names no small picture, or gets none, can still be opened.
    if (const CPChatImage thumbnail = model->thumbnail(); !isHere(thumbnail) && !thumbnail.remotePath.isEmpty())
        history.fetchThumbnail(model->message, isImage ? open : std::function<void()>());
    else if (isImage)
        open();
}

void MessageOpener::showImage(const MessageModelPtr &model)
{
    const auto read = [path = model->file().localPath] { return onWhite(PictureLoader::read(PictureFile::at(path))); };
    onPictureThread(read, this, [this](const QImage &picture) {
        if (picture.isNull())
            hints::showError(text("photo.unreadable"));
        else if (screen.isOnScreen())
            viewer = readManager().showBrowserWithImages({picture}, screen);
    });
}

void MessageOpener::chatVideoCellPressed(const MessageModelPtr &model)
{
    withFile(model, "message.downloadingVideo", "message.videoFail", [=, this] {
        viewer = destinations::moviePlayer(model->file().localPath);
        screen.present(viewer);
    });
}

void MessageOpener::closeViewer()
{
    if (viewer)
        viewer->dismiss(false);
}

void MessageOpener::withFile(const MessageModelPtr &model, const QString &progress, const QString &failure,
                             std::function<void()> use)
{
    const auto open = [=, this] {
        history.acknowledgeOpened(model->message);
        use();
    };
    if (isHere(model->file()))
        return open();
    const auto fetched = [=, this](const CPMessagePtr &, const CPOutcome &error) {
        if (error && error->errorCode == errors::DiskFull.code)
            hints::showText(error->description);
        else if (error || !isHere(model->file()))
            hints::showText(text(failure));
        else if (screen.isOnScreen())
            open();
    };
    Chirpa::sharedInstance().chatManager.asyncFetchMessage(model->message, {}, this,
                                                           screen.withHud(text(progress), fetched));
}
