#pragma once

#include "app/chat/rows/MessageModel.h"
#include "app/chat/viewers/PhotoBrowser.h"

/// Shows pictures over the whole window, and knows which voice message is playing.
class MessageReadManager
{
public:
    static MessageReadManager &defaultManager();

    /// Answers the browser; there is none without photos.
    ViewController *showBrowserWithImages(const QList<PhotoBrowser::Photo> &photos, ViewController &comeController);

    /// For a tap on a voice message: true when the caller is to play it now, false when the tap has stopped it. The
    /// models' marks are as they should be shown afterwards.
    [[nodiscard]] bool prepareMessageAudioModel(const MessageModelPtr &model);

    /// The model that was playing, or null. Stopping the sound is left to the caller.
    MessageModelPtr stopMessageAudioModel();

private:
    MessageModelPtr audioMessageModel;
};
