#pragma once

#include "app/chat/screen/ChatQueue.h"
#include "app/chat/screen/ChatTable.h"
#include "app/session/ChatOpening.h"

struct CPError;

/// Keeps the table of a chat in step with its conversation: loads it page by page, adds what is sent and received,
/// follows the states of sending and downloading, and tells the other side what the student has read.
class ChatHistory : public QObject
{
    Q_OBJECT

public:
    static constexpr int pageSize = 20;

    /// Makes the conversation if there is none, and loads the newest page.
    ChatHistory(const ChatOpening &opening, ChatTable &table);

    /// Shows the newest page as it is stored now.
    void loadAnew() { loadNewest(pageSize); }

    /// The message is made on the queue, and gets its row at the end, where the view goes.
    void addSentMessage(std::function<CPMessagePtr()> send);
    void resendMessage(const CPMessagePtr &message);
    void removeMessage(const CPMessagePtr &message);
    void removeAllMessages();

    /// Nothing is read or acknowledged while the screen is covered, or the window is away.
    void setIsInvisible(bool invisible);
    /// For a picture, a video or a voice message that the student has opened.
    void acknowledgeOpened(const CPMessagePtr &message) { sendHasReadResponseForMessages({message}, true); }

    /// Tells of a failure, unless there is something else to do then.
    void fetchThumbnail(const CPMessagePtr &message, const std::function<void()> &otherwise = {});
    void fetchVoice(const CPMessagePtr &message);

    /// Removes a conversation in which nothing was said.
    void close();

    const ChatQueue queue;

signals:
    void firstPageShown();
    void refused(const CPError &error);

private:
    using Models = QList<MessageModelPtr>;

    void observeEngine();
    void loadMessages(qint64 count, const CPMessagePtr &before, std::function<void(const Models &)> show);
    void loadNewest(qint64 count);
    void loadOlder();
    void loadOlderIfNear();
    void add(const MessageModelPtr &model);
    void putLateInPlace();
    void removeEcho(const CPMessagePtr &message);
    void didReceiveMessage(const CPMessagePtr &message);
    void didReceiveOfflineMessages(const QList<CPMessagePtr> &messages);
    QString nameOf(const QString &username) const;
    void name(const Models &models);
    Models shownModels() const;
    void nameAnew();
    void downloadMessageAttachments(const MessageModel &model);

    bool isSeen() const;
    bool shouldAckMessage(const CPMessage &message, bool opened) const;
    void sendHasReadResponseForMessages(QList<CPMessagePtr> messages, bool opened = false);
    void markAllMessagesAsRead();
    void catchUp();

    ChatTable &table;
    const ChatViewControllerDelegate delelgate;
    bool isInvisible = true;
    bool hasOlder = false;
    int loads = 0; // under way
    Models late;   // until they get their places
};
