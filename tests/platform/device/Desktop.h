#pragma once

#include "service/servers/ChildServer.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QLocalSocket>
#include <QTemporaryDir>

/// One service of a desktop, which answers 7 to whatever it is asked, once it is awake.
class Desktop : public QDBusVirtualObject
{
public:
    Desktop(const QString &path, const QString &name) : path(path), name(name)
    {
        EXPECT_TRUE(bus().registerVirtualObject(path, this) && bus().registerService(name));
    }

    ~Desktop() override
    {
        bus().unregisterObject(path);
        bus().unregisterService(name);
    }

    void tell(const char *signal, const QVariantList &values)
    {
        QDBusMessage message = QDBusMessage::createSignal(path, name, signal);
        message.setArguments(values);
        bus().send(message);
    }

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override
    {
        QMetaObject::invokeMethod(this, [=, this] {
            asked << call;
            answer();
        });
        return true;
    }

    void setAwake(bool awake)
    {
        isAwake = awake;
        answer();
    }

    /// The names of the calls, each with its first argument.
    QStringList calls() const
    {
        QStringList calls;
        for (const QDBusMessage &call : asked)
            calls << call.member() + ' ' + call.arguments().value(0).toString();
        return calls;
    }

    QList<QDBusMessage> asked;

    /// Private, for the session and for the system.
    static QDBusConnection bus()
    {
        static std::unique_ptr<Bus> only;
        if (!only) {
            only = std::make_unique<Bus>();
            qAddPostRoutine([] { only.reset(); });
        }
        return QDBusConnection::connectToBus(only->address, "desktop");
    }

private:
    void answer()
    {
        for (; isAwake && answered < asked.size(); ++answered)
            bus().send(asked[answered].createReply(7u));
    }

    /// A program keeps to the session bus that it found first, so all tests share this one.
    struct Bus {
        Bus()
        {
            EXPECT_FALSE(daemon.start({.program = "/usr/bin/dbus-daemon",
                                       .arguments = {"--config-file=bus.conf", "--nofork", "--address=" + address},
                                       .folder = folder.path(),
                                       .files = {{"bus.conf",
                                                  "<busconfig><listen>unix:tmpdir=.</listen><policy context='default'>"
                                                  "<allow send_destination='*'/><allow receive_sender='*'/>"
                                                  "<allow own='*'/></policy></busconfig>"}},
                                       .answers = [this] { // its file is there a little earlier
                                           QLocalSocket visitor;
                                           visitor.connectToServer(folder.filePath("bus"));
                                           return visitor.waitForConnected();
                                       }}));
            for (const char *bus : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"})
                qputenv(bus, address.toUtf8());
        }

        const QTemporaryDir folder;
        const QString address = "unix:path=" + folder.filePath("bus");
        service::ChildServer daemon;
    };

    const QString path, name;
    bool isAwake = true;
    qsizetype answered = 0;
};
