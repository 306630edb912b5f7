#include "app/net/SocketManager.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "platform/base/Configuration.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonObject>

namespace {

constexpr int mostMessages = 100;
SocketManager *shared = nullptr;

QString studentID() { return settings().text(keys::uid); }

}

SocketManager &SocketManager::defaultSocketManager()
{
    if (!shared)
        shared = new SocketManager(QCoreApplication::instance());
    return *shared;
}

void SocketManager::closeSocket()
{
    if (shared)
        shared->close();
}

SocketManager::SocketManager(QObject *parent) : QObject(parent)
{
    connect(&socket, &SocketIOClient::connected, this, [this] { socket.send("login", {studentID()}); });
    connect(&socket, &SocketIOClient::disconnected, this, [this] { isLoginSocket = false; });
    connect(&socket, &SocketIOClient::received, this, [this](const QString &event, const QJsonArray &arguments) {
        if (event == "new_msg" && arguments[0].isObject())
            receive(arguments[0].toObject().toVariantMap());
    });
    socket.open(configuration::text("socket"));
}

void SocketManager::receive(const QVariantMap &message)
{
    if (message["type"].toString() == "20") {
        if (textForm(message["login_uid"]) == studentID())
            isLoginSocket = true;
        return;
    }
    callBackArray.append(message);
    if (callBackArray.size() > mostMessages)
        callBackArray.removeFirst();
    const auto listener = socketCallBackAction; // it may install the next one
    listener(message);
}

void SocketManager::close()
{
    callBackArray.clear();
    socketCallBackAction = {};
    socket.close();
    if (shared == this)
        shared = nullptr;
    deleteLater(); // a listener may close the channel while it is being called
}
