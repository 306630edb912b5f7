#pragma once

#include "messaging/message/CPMessage.h"

/// Makes a message of one piece of content and hands it to the engine, which tells later how the sending ended.
/// Each answers the message once it is stored, so none belongs on the window's thread.
struct ChatSendHelper {
    QString toUsername;
    CPMessageType messageType = CPMessageType::Chat;
    bool requireEncryption = false;
    QJsonObject ext = {};

    CPMessagePtr sendTextMessageWithString(const QString &text) const;
    CPMessagePtr sendImageMessageWithImage(const QImage &image) const;
    CPMessagePtr sendVoice(const QString &path, qint64 duration) const;
    CPMessagePtr sendVideo(const QString &path) const;
    CPMessagePtr sendLocationLatitude(double latitude, double longitude, const QString &address) const;
    CPMessagePtr sendMessage(const CPMessageBody &body) const;
};
