#pragma once

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/servers/ChildServer.h"

#include <QCoreApplication>
#include <QLocalSocket>
#include <QTemporaryDir>
#include <QTimer>

#include <csignal>

/// A sound server of the test's own, for going through the real devices: what its one speaker plays, its one
/// microphone hears. Ask for it before anything looks for a real device, or that finds the desktop's own.
class PrivatePulse
{
public:
    /// With both devices there and no stand-in in their place; null when the server does not start.
    static PrivatePulse *use()
    {
        if (!instance)
            instance = new PrivatePulse;
        configuration::set("microphone", {});
        configuration::set("speaker", {});
        return instance->plugMicrophone() ? instance : nullptr;
    }

    [[nodiscard]] bool unplugMicrophone()
    {
        plugged = false;
        return order("unload-module module-remap-source");
    }

    /// One more speaker and a microphone that hears it, which the desktop prefers from now on.
    [[nodiscard]] bool plugHeadset()
    {
        return order("load-module module-null-sink sink_name=ears norewinds=1 rate=48000 "
                     "sink_properties=device.description=ears")
            && order("load-module module-remap-source source_name=mouth master=ears.monitor "
                     "source_properties=device.description=mouth")
            && order("set-default-sink ears") && order("set-default-source mouth");
    }

    void stop()
    {
        server.kill();
        plugged = false;
    }

    /// As on a machine that swaps, or while a headset wakes.
    [[nodiscard]] bool keepBusyFor(std::chrono::milliseconds time)
    {
        const int process = folders::readFile(folder.filePath("pulse/pid")).trimmed().toInt();
        QTimer::singleShot(time, [process] { kill(process, SIGCONT); });
        return process > 0 && kill(process, SIGSTOP) == 0;
    }

    /// Again, without the microphone.
    void start()
    {
        using service::ChildServer;
        qputenv("PULSE_SERVER", "unix:" + folder.filePath("native").toUtf8());
        const QDir libraries(ChildServer::unpacked("usr/lib"));
        const QString modules = libraries.filePath(libraries.entryList({"pulse-*"}).value(0) + "/modules");
        const QStringList searched{ChildServer::libraries(), ChildServer::libraries() + "/pulseaudio", modules};
        const auto failure = server.start({
            .program = ChildServer::unpacked("usr/bin/pulseaudio"),
            .arguments = {"-n", "--file=devices.pa", "--dl-search-path=" + modules, "--exit-idle-time=-1",
                          "--disable-shm", "--realtime=no", "--high-priority=no"},
            .folder = folder.path(),
            .files = {{"devices.pa",
                       QString("load-module module-null-sink sink_name=room norewinds=1 rate=48000\n"
                               "load-module module-native-protocol-unix auth-anonymous=1 socket=%1/native\n"
                               "load-module module-cli-protocol-unix socket=%1/orders\n")
                           .arg(folder.path())
                           .toUtf8()}},
            .environment = {{"HOME", folder.path()},
                            {"XDG_RUNTIME_DIR", folder.path()},
                            {"LD_LIBRARY_PATH", searched.join(':')}},
            .answers = [this] { return order({}); },
        });
        if (failure)
            qWarning("%s", qPrintable(*failure));
    }

private:
    PrivatePulse()
    {
        start();
        qAddPostRoutine([] { delete instance; }); // the server's thread needs the application object
    }

    // Qt would hide the speaker's monitor; a source mapped from it is a microphone like any other.
    bool plugMicrophone()
    {
        plugged = plugged || order("load-module module-remap-source master=room.monitor");
        return plugged;
    }

    bool order(const QByteArray &line)
    {
        QLocalSocket socket;
        socket.connectToServer(folder.filePath("orders"));
        return socket.waitForConnected() && socket.write(line + "\nhello\n") > 0 && socket.waitForReadyRead();
    }

    static inline PrivatePulse *instance = nullptr;
    QTemporaryDir folder;
    service::ChildServer server;
    bool plugged = false;
};
