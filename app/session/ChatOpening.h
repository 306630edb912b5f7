#pragma once

#include <QVariantMap>

#include <functional>

enum class CPMessageType;

/// Who supplies the names and the head pictures of those who write in a chat. Either may be left out, or answer
/// nothing.
struct ChatViewControllerDelegate {
    std::function<QString(const QString &username)> nickNameWithChatter = {};
    std::function<QString(const QString &username)> avatarWithChatter = {};
};

/// What the opener of a chat knows of it: {.chatter = id, .conversationType = CPMessageType::GroupChat, .title = name}.
struct ChatOpening {
    /// The other student's account name, or the id of the group or the chat room.
    QString chatter;
    CPMessageType conversationType = {};
    QString title = {};

    /// "totalname", "pic", "user_code" and "mypic", which stay with the conversation. Without any, what it has is used.
    QVariantMap dic = {};
    ChatViewControllerDelegate delelgate = {};
};
