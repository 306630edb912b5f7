#pragma once

#include "app/common/Listener.h"
#include "app/net/SocketIOClient.h"

/// The tutoring channel. It signs the student in, again after every lost connection, and hands each message of the
/// server to the one screen that listens:
///
///     SocketManager::defaultSocketManager().socketCallBackAction = {this, [this](const QVariantMap &message) { … }};
///
/// Messages carry a "type": "10" no teacher is free, "11" a teacher was found, "12" wait, "13" the time is running out,
/// "8" the lesson has ended and this is its bill.
class SocketManager : public QObject
{
public:
    /// Opens the channel when it is not open yet.
    static SocketManager &defaultSocketManager();
    static void closeSocket();

    void close();

    /// Whether the server knows who the student is.
    bool isLoginSocket = false;
    Listener<QVariantMap> socketCallBackAction;
    /// The latest messages, the oldest first.
    QList<QVariantMap> callBackArray;

private:
    explicit SocketManager(QObject *parent);
    void receive(const QVariantMap &message);

    SocketIOClient socket;
};
