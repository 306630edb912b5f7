#pragma once

#include "messaging/base/Async.h"
#include "messaging/chat/ChatCore.h"
#include "messaging/xmpp/XMPPElement.h"

/// Which of a user's stanzas a block stops: From only their messages, the others all.
enum class CPRelationship { Both, From, To };

/// The users whom the account has blocked: at the server the privacy list "special" (XEP-0016), which is read after
/// every login and whenever the server says that it has changed. Its operations block, and one runs at a time.
class BlockList : public QObject
{
    Q_OBJECT

public:
    explicit BlockList(ChatCore &chat);

    QStringList blockedList() const { return state().names; }
    /// Whether that is what the server has.
    bool isKnown() const { return state().items.has_value(); }
    void clear() { state = State(); }

    CPResult<QStringList> fetch();
    CPOutcome block(const QString &username, CPRelationship relationship);
    CPOutcome unblock(const QString &username);

signals:
    /// From any thread, whenever the list has come; but not when a fetch finds it as it was.
    void didUpdate(const QStringList &names);

private:
    struct State {
        QStringList names;
        /// Nothing until they were read on this stream, and while a change of them is not known to be made.
        std::optional<QList<XMPPElement>> items;
        bool isDefault = false;
    };

    void didAuthenticate();
    bool takesPush(const XMPPElement &iq);
    void readInBackground();
    /// The answer to a read.
    CPOutcome take(const XMPPElement &answer);
    CPOutcome read();
    CPOutcome alone(const std::function<CPOutcome()> &operation);
    CPOutcome rewrite(const QString &username, bool isBlocked, const std::function<void(QList<XMPPElement> &)> &change);

    ChatCore &chat;
    Shared<State> state;
    std::atomic<bool> isBusy = false;
};
