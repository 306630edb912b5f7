#pragma once

#include "messaging/conversation/CPConversation.h"

#include <QSet>

/// Gives conversations their names and pictures, which they keep in their ext: a person's come from the service, once,
/// a group's from the groups that the student is in.
class ConversationNames : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Nobody is asked for while the answer is awaited, nor, until askAgain(), after it has failed or lacked them.
    void complete(const QList<CPConversationPtr> &conversations);
    void askAgain() { unknown.clear(); }

    /// From the service's entry for a person; empty when there is none.
    static QJsonObject extOf(const QJsonObject &info);

signals:
    void changed();

private:
    using Entries = QList<std::pair<CPConversationPtr, QJsonObject>>;

    void ask(const QList<CPConversationPtr> &people);
    void keep(const Entries &entries);

    QSet<QString> awaited, unknown;
};
