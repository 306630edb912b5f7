/*
 * Runs a server program as a child process: start() writes the plan's files, launches the program
 * and polls until the plan's own probe succeeds, stop() ends it gently and kill() by force. The
 * QProcess is touched only inside queue.sync, while the polling stays on the caller's thread. The
 * static helpers serve the making of a plan: they pick a port and find the unpacked programs and
 * libraries.
 */
#include "service/servers/ChildServer.h"

#include "platform/base/Folders.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QLocalServer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTcpServer>

#include <csignal>

#include <sys/prctl.h>

using namespace std::chrono_literals;

namespace service {
namespace {

// Tells other services on this machine, until this program ends, that the port is spoken for.
bool claim(quint16 port)
{
    // An abstract name can have one holder at a time, so listen() fails while another socket has
    // it. Releasing the pointer on success keeps the socket open until the process ends.
    auto name = std::make_unique<QLocalServer>();
    name->setSocketOptions(QLocalServer::AbstractNamespaceOption);
    return name->listen("tovani-port-" + QString::number(port)) && name.release();
}

constexpr auto longestStart = 30s;
constexpr int longestGoodbye = 5000;

QProcessEnvironment environmentOf(const ChildServer::Plan &plan)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LD_LIBRARY_PATH", ChildServer::libraries());
    // Inserted last, so the plan's values win over inherited ones and over the library path.
    for (const auto &[name, value] : plan.environment.asKeyValueRange())
        environment.insert(name, value);
    return environment;
}

}

QString ChildServer::unpacked(const QString &path)
{
    // Programs lie in build/release or below it.
    QDir folder(QCoreApplication::applicationDirPath());
    // cdUp() fails at the root, which ends the search even when the marker was not found; start()
    // checks that the program exists.
    while (!folder.exists("servers/unpacked") && folder.cdUp()) {
    }
    return folder.filePath("servers/" + path);
}

QString ChildServer::libraries()
{
    const QDir parent(unpacked("usr/lib"));
    return parent.filePath(parent.entryList({"*-linux-*"}).value(0));
}

quint16 ChildServer::freePort(quint16 preferred)
{
    const auto isFree = [](quint16 port) { return QTcpServer().listen(QHostAddress::LocalHost, port); };
    // The probing listener is a temporary and closes at once, leaving the port to the child. Here
    // the probe comes first, so a busy preferred port is not claimed in vain.
    if (preferred && isFree(preferred) && claim(preferred))
        return preferred;
    // Below those that the system hands out, which any connection could take before the child listens.
    for (int attempt = 0; attempt < 1000; ++attempt)
        if (const quint16 port = QRandomGenerator::global()->bounded(20000, 32000); claim(port) && isFree(port))
            return port;
    // Zero, after 1000 failed attempts, means that there is no port.
    return 0;
}

ChildServer::ChildServer() = default;

ChildServer::~ChildServer() { stop(); }

std::optional<QString> ChildServer::start(const Plan &plan)
{
    stop();
    const QString name = QFileInfo(plan.folder).fileName(), log = plan.folder + "/output.log";
    if (!QFile::exists(plan.program))
        return "The server " + name + " is not unpacked; ./run and ./test do that.";
    for (const auto &[file, bytes] : plan.files.asKeyValueRange())
        if (!QDir().mkpath(plan.folder) || !folders::writeFile(plan.folder + "/" + file, bytes))
            return "The folder " + plan.folder + " cannot be written.";

    queue.sync([&] {
        process = std::make_unique<QProcess>();
        process->setWorkingDirectory(plan.folder);
        process->setProcessEnvironment(environmentOf(plan));
        process->setProcessChannelMode(QProcess::MergedChannels);
        process->setStandardOutputFile(log);
        // Runs in the child between fork and exec; the setting outlasts the exec.
        process->setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
        process->start(plan.program, plan.arguments);
    });
    // Waits for the first of three: an answer, a child that no longer runs, or the end of the
    // thirty seconds.
    for (const QDeadlineTimer patience(longestStart); isRunning() && !patience.hasExpired(); QThread::msleep(10))
        if (plan.answers())
            return {};
    kill();
    return "The server " + name + " does not answer (its story is in " + log + ").";
}

void ChildServer::stop()
{
    queue.sync([this] {
        if (process && process->state() != QProcess::NotRunning) {
            process->terminate();
            process->waitForFinished(longestGoodbye);
        }
    });
    // Takes whatever outlived the five seconds and drops the process object, so stopping twice or
    // before a start does nothing.
    kill();
}

void ChildServer::kill()
{
    queue.sync([this] {
        if (process && process->state() != QProcess::NotRunning) {
            process->kill();
            process->waitForFinished();
        }
        process.reset();
    });
}

bool ChildServer::isRunning()
{
    return queue.sync([this] { return process && process->state() != QProcess::NotRunning; });
}

}
