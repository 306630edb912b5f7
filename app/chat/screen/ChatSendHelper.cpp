#include "app/chat/screen/ChatSendHelper.h"

#include "app/chat/input/ConvertToCommonEmoticonsHelper.h"
#include "messaging/Chirpa.h"

CPMessagePtr ChatSendHelper::sendTextMessageWithString(const QString &text) const
{
    return sendMessage(CPTextMessageBody(ConvertToCommonEmoticonsHelper::convertToCommonEmoticons(text)));
}

CPMessagePtr ChatSendHelper::sendImageMessageWithImage(const QImage &image) const
{
    CPChatImage picture(image, "image.jpg");
    picture.compressionQuality = 0.6;
    return sendMessage(CPImageMessageBody(picture));
}

CPMessagePtr ChatSendHelper::sendVoice(const QString &path, qint64 duration) const
{
    CPVoiceMessageBody voice(path, "audio");
    voice.duration = duration;
    return sendMessage(voice);
}

CPMessagePtr ChatSendHelper::sendVideo(const QString &path) const
{
    return sendMessage(CPVideoMessageBody(path, "video.mp4"));
}

CPMessagePtr ChatSendHelper::sendLocationLatitude(double latitude, double longitude, const QString &address) const
{
    return sendMessage(CPLocationMessageBody{latitude, longitude, address});
}

CPMessagePtr ChatSendHelper::sendMessage(const CPMessageBody &body) const
{
    const auto message = std::make_shared<CPMessage>(toUsername, CPMessageBodies{body});
    message->requireEncryption = requireEncryption;
    message->messageType = messageType;
    message->ext = ext;
    Chirpa::sharedInstance().chatManager.asyncSendMessage(message);
    return message;
}
