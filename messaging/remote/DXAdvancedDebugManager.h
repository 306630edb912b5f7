#pragma once

#include "messaging/chat/CPChatManager.h"

/// Carries out what the service orders by command messages: other servers, another key, the logs. Only the sender that
/// the configuration names is obeyed. Any thread may call.
class DXAdvancedDebugManager : public ChatExtension
{
public:
    explicit DXAdvancedDebugManager(CPChatManager &chat);
    virtual ~DXAdvancedDebugManager();

    /// Null when the message is not for the application. What it orders is done later, on a worker: a logoff needs the
    /// queue that the message came on.
    [[nodiscard]] CPMessagePtr receiveDebugCMDMessage(const CPMessagePtr &message);

    /// These wait.
    void retrieveDNSConfig();
    void changeAppkey(const QString &appkey);
    void changeServersAddress(const QJsonObject &order);

    static void startAllLogger();
    static void stopAllLogger();
    static void printLoginInfo();

private:
    bool takesCommand(const CPMessagePtr &message) override { return !receiveDebugCMDMessage(message); }
    /// Empty for an action that is not ours.
    std::function<void()> workFor(const QString &action, const QJsonObject &parameters);
    void carryOutOrders();

    CPChatManager &chat;
    /// The first is being carried out.
    Shared<QList<std::function<void()>>> orders;
};
