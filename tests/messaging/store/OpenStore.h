#pragma once

#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"
#include "platform/base/Folders.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

/// A test with folders of its own, in which an account may sign in.
class OpenStore : public testing::Test
{
protected:
    OpenStore() { folders::setRoot(home.path()); }
    ~OpenStore() override
    {
        signOut();
        folders::setRoot({});
    }

    /// The store's error, if it could not be opened.
    static std::optional<CPError> signIn(const QString &account)
    {
        CPConfigManager::shareManager().loginInfo = {account.toLower(), {}, {}};
        return DXDBManager::openChirpaDatabaseWithAccount(account);
    }
    static void signOut()
    {
        DXDBManager::closeChirpaDatabase();
        CPConfigManager::shareManager().loginInfo = CPLoginInfo();
    }

    QString file(const QString &name) const { return home.filePath("Library/chirpaDB/" + name); }

    QTemporaryDir home;
    DXDBManager &store = DXDBManager::sharedInstance();
};

/// A message that belongs to no conversation yet.
inline CPMessagePtr message(const QString &id, const QString &from, const QString &to, qint64 time,
                            const CPMessageBodies &bodies = {CPTextMessageBody("hi")})
{
    auto made = std::make_shared<CPMessage>(id, from, to, bodies);
    made->conversationChatter = QString();
    made->timestamp = time;
    return made;
}

inline QStringList idsOf(const QList<CPMessagePtr> &messages)
{
    QStringList ids;
    for (const CPMessagePtr &message : messages)
        ids << message->messageId();
    return ids;
}
