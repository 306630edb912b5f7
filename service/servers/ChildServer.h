#pragma once

#include "platform/base/WorkQueue.h"

#include <QMap>
#include <QStringList>

#include <optional>

class QProcess;

namespace service {

/// A real server as a child of this program. It ends with this object, and with the program however that ends, as long
/// as it stays in the foreground and keeps its user. Any one thread may use it.
class ChildServer
{
public:
    struct Plan {
        QString program;
        QStringList arguments = {};
        /// Its working folder, where its output goes into "output.log".
        QString folder;
        /// What is written there first, by name: its configuration.
        QMap<QString, QByteArray> files = {};
        QMap<QString, QString> environment = {};
        /// Asked again and again, on the thread that starts the server, until it really answers.
        std::function<bool()> answers;
    };

    /// Where the set-up has unpacked a file of the packages in scripts/servers.txt: unpacked("usr/sbin/nginx").
    static QString unpacked(const QString &path);
    /// Their folder of libraries, which children search by themselves.
    static QString libraries();
    /// A TCP port of loopback that is free now and was given to no other service: the preferred one if it is.
    static quint16 freePort(quint16 preferred = 0);

    ChildServer();
    ~ChildServer();

    /// Waits until the server answers; otherwise tells a person why it does not.
    [[nodiscard]] std::optional<QString> start(const Plan &plan);
    /// Lets it say goodbye.
    void stop();
    /// As a crash would.
    void kill();
    bool isRunning();

private:
    /// The system ends a child with the thread that started it, so that thread is our own.
    WorkQueue queue{"child server"};
    std::unique_ptr<QProcess> process;
};

}
