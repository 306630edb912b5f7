/*
 * Presents the photo browser and keeps the one voice model that is marked as playing, so that
 * starting another clears the first one's mark.
 */
#include "app/chat/viewers/MessageReadManager.h"

#include "app/chat/voice/CPCDDeviceManager.h"
#include "platform/base/Background.h"

MessageReadManager &MessageReadManager::defaultManager()
{
    static MessageReadManager manager;
    return manager;
}

ViewController *MessageReadManager::showBrowserWithImages(const QList<PhotoBrowser::Photo> &photos,
                                                          ViewController &comeController)
{
    if (photos.isEmpty())
        return nullptr;
    auto *browser = new PhotoBrowser(photos);
    comeController.present(browser);
    return browser;
}

bool MessageReadManager::prepareMessageAudioModel(const MessageModelPtr &model)
{
    if (model->type != CPMessageBodyType::Voice)
        return false;
    // The previous model is unmarked in either case. If A plays, a tap on A stops the sound, while
    // a tap on B moves the mark to B and answers true.
    if (stopMessageAudioModel() == model) {
        CPCDDeviceManager::sharedInstance().stopPlaying();
        return false;
    }
    audioMessageModel = model;
    model->isPlaying = true;
    // The first playing of a received message is stored with it, on a worker thread; later
    // playings and the student's own messages write nothing.
    if (!std::exchange(model->isPlayed, true) && !model->isSender) {
        model->message->ext.change([](QJsonObject &ext) { ext["isPlayed"] = true; });
        workerPool()->start([message = model->message] { message->updateMessageExtToDB(); });
    }
    return true;
}

MessageModelPtr MessageReadManager::stopMessageAudioModel()
{
    if (audioMessageModel)
        audioMessageModel->isPlaying = false;
    return std::exchange(audioMessageModel, nullptr);
}
