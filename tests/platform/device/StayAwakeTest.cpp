#include "platform/device/StayAwake.h"
#include "service/servers/ChildServer.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QSignalSpy>
#include <QTemporaryDir>

namespace {

constexpr char saverName[] = "org.freedesktop.ScreenSaver", saverPath[] = "/org/freedesktop/ScreenSaver";

struct ScreenSaver : QDBusVirtualObject {
    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override
    {
        QMetaObject::invokeMethod(this, [=, this] { asked << call.member() + ' ' + call.arguments()[0].toString(); });
        return bus.send(call.createReply(7u));
    }

    QStringList asked;
};

}

TEST(StayAwake, LetsTheScreenSleepAgainAndTellsOfALock)
{
    const QTemporaryDir folder;
    const QString address = "unix:path=" + folder.filePath("bus");
    service::ChildServer daemon;
    ASSERT_FALSE(daemon.start({.program = "/usr/bin/dbus-daemon",
                               .arguments = {"--config-file=bus.conf", "--nofork", "--address=" + address},
                               .folder = folder.path(),
                               .files = {{"bus.conf",
                                          "<busconfig><listen>unix:tmpdir=.</listen><policy context='default'>"
                                          "<allow send_destination='*'/><allow receive_sender='*'/><allow own='*'/>"
                                          "</policy></busconfig>"}},
                               .answers = [&] { return QFile::exists(folder.filePath("bus")); }}));
    qputenv("DBUS_SESSION_BUS_ADDRESS", address.toUtf8());
    ScreenSaver saver;
    QDBusConnection desktop = QDBusConnection::connectToBus(address, "desktop");
    ASSERT_TRUE(desktop.registerVirtualObject(saverPath, &saver) && desktop.registerService(saverName));

    auto awake = std::make_unique<StayAwake>();
    const QSignalSpy interrupted(awake.get(), &StayAwake::interrupted);
    EXPECT_TRUE(waitFor([&] {
        desktop.send(QDBusMessage::createSignal(saverPath, saverName, "ActiveChanged") << true);
        return !interrupted.isEmpty();
    }));
    awake.reset();
    EXPECT_TRUE(waitFor([&] { return saver.asked == QStringList{"Inhibit Tovani", "UnInhibit 7"}; }));

    std::make_unique<StayAwake>().reset(); // before the desktop has answered
    EXPECT_TRUE(waitFor([&] { return saver.asked.count("UnInhibit 7") == 2; }));
    QDBusConnection::disconnectFromBus("desktop");
}
