#pragma once

#include "platform/base/Configuration.h"

#include <QLocalSocket>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <sys/prctl.h>

/// A sound server of the test's own, for going through the real devices: what its one speaker plays, its one
/// microphone hears. Qt connects once in a program's life, so ask for it before anything looks for a real device.
class PrivatePulse
{
public:
    /// With both devices there and no stand-in in their place; null when the server does not start.
    static PrivatePulse *use()
    {
        static PrivatePulse pulse;
        configuration::set("microphone", {});
        configuration::set("speaker", {});
        return pulse.plugMicrophone() ? &pulse : nullptr;
    }

    [[nodiscard]] bool unplugMicrophone()
    {
        plugged = false;
        return order("unload-module module-remap-source");
    }

    ~PrivatePulse()
    {
        server.kill();
        server.waitForFinished();
    }

private:
    PrivatePulse()
    {
        qputenv("PULSE_SERVER", "unix:" + folder.filePath("native").toUtf8());
        QProcessEnvironment environment;
        for (const char *name : {"HOME", "XDG_RUNTIME_DIR"})
            environment.insert(name, folder.path());
        server.setProcessEnvironment(environment);
        server.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        server.start("pulseaudio",
                     {"-n", "--exit-idle-time=-1", "--disable-shm", "--realtime=no", "--high-priority=no", "-L",
                      "module-null-sink sink_name=room norewinds=1 rate=48000", "-L",
                      "module-native-protocol-unix auth-anonymous=1 socket=" + folder.filePath("native"), "-L",
                      "module-cli-protocol-unix socket=" + folder.filePath("orders")});
    }

    // Qt would hide the speaker's monitor; a source mapped from it is a microphone like any other.
    bool plugMicrophone()
    {
        return std::exchange(plugged, true)
            || QTest::qWaitFor([this] { return order("load-module module-remap-source master=room.monitor"); }, 20000);
    }

    bool order(const QByteArray &line)
    {
        QLocalSocket socket;
        socket.connectToServer(folder.filePath("orders"));
        return socket.waitForConnected() && socket.write(line + "\nhello\n") > 0 && socket.waitForReadyRead();
    }

    QTemporaryDir folder;
    QProcess server;
    bool plugged = false;
};
