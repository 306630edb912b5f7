#pragma once

#include "app/chat/screen/ChatQueue.h"

class ChatHistory;
class ViewController;

/// The student's stay in a chat room, from the opening of its screen until that is removed. What was said there is not
/// kept, unless the student was put out.
class ChatroomStay : public QObject
{
    Q_OBJECT

public:
    ChatroomStay(ViewController &screen, const ChatHistory &history);

signals:
    /// The room has let the student in, or refused. What was stored of an earlier visit has gone by now, unless the
    /// student came back before that had ended.
    void answered();
    /// For the student, above the input bar.
    void noticed(const QString &hint);
    void kickedOut();

private:
    struct Move {
        QString username;
        const char *wording;
    };

    void joinChatroom();
    void leaveChatroom();
    void tellOfLastMove();
    QString subject() const;

    ViewController &screen;
    const ChatQueue queue;
    std::optional<Move> lastMove; // of those who come and go, while the student reads of another
    bool isTelling = false;
    bool isKicked = false;
};
