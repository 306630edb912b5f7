#pragma once

#include <QString>

#include <functional>

enum class CPMessageType;

/// What those who write in a chat are called, and their head pictures, when nobody knows better. Either may be left
/// out, or answer nothing.
struct ChatViewControllerDelegate {
    std::function<QString(const QString &username)> nickNameWithChatter = {};
    std::function<QString(const QString &username)> avatarWithChatter = {};
};

/// Which chat to open: {.chatter = id, .conversationType = CPMessageType::GroupChat, .title = name}.
struct ChatOpening {
    /// The other student's account name, or the id of the group or the chat room.
    QString chatter;
    CPMessageType conversationType = {};
    /// Of a group or a chat room.
    QString title = {};

    ChatViewControllerDelegate delelgate = {};
};
