#pragma once

#include "messaging/chat/ChatCore.h"

/// The groups that the account is in, as far as its store knows them. While they are held here, every group that an
/// event names comes with its subject.
class MyGroups final : public ChatExtension
{
public:
    explicit MyGroups(ChatCore &chat) { chat.addExtension(this); }

    QList<CPGroupPtr> groupList() const { return groups().values(); }

private:
    void willConnect() override { loadFromStore(); }
    void loadFromStore() override;
    void clearMemory() override { groups = QHash<QString, CPGroupPtr>(); }
    bool isJoined(const QString &id, CPMessageType type) override;
    QString nickForAccount(const QString &account, const QString &groupId) override;

    Shared<QHash<QString, CPGroupPtr>> groups;
};
