#include "service/Clients.h"

#include "platform/base/Folders.h"

#include <QCryptographicHash>
#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>
#include <QProcess>

#include <csignal>
#include <cstdio>

#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace service {
namespace {

// Every user of the machine can knock at a name that is no file.
bool isOwnProgram(const QLocalSocket &socket)
{
    ucred caller{};
    socklen_t size = sizeof caller;
    return getsockopt(int(socket.socketDescriptor()), SOL_SOCKET, SO_PEERCRED, &caller, &size) == 0
        && caller.uid == getuid();
}

}

Clients::Clients(const QString &stateFolder)
    : folder(QDir(stateFolder).absolutePath()),
      name("tovani-service-" + QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha1).toHex())
{
    // Such a name is gone with the program, also after a crash.
    door.setSocketOptions(QLocalServer::AbstractNamespaceOption);
    connect(&door, &QLocalServer::newConnection, this, &Clients::admitGuest);
}

bool Clients::becomeTheService() { return door.listen(name); }

bool Clients::announce(const QJsonObject &configuration)
{
    return QDir().mkpath(folder) && folders::writeFile(configurationFile(), QJsonDocument(configuration).toJson());
}

void Clients::open(const QStringList &command)
{
    if (door.isListening())
        run(command, takeNumber());
    else
        join(command);
}

int Clients::takeNumber()
{
    int number = 1;
    while (numbers.contains(number))
        ++number;
    numbers.insert(number);
    return number;
}

void Clients::giveBack(int number)
{
    numbers.remove(number);
    if (numbers.isEmpty() && ownCode)
        emit ended(*ownCode);
}

// A guest is told its number, and stays connected for as long as its client runs.
void Clients::admitGuest()
{
    while (QLocalSocket *guest = door.nextPendingConnection()) {
        if (!isOwnProgram(*guest)) {
            guest->deleteLater();
            continue;
        }
        const int number = takeNumber();
        connect(guest, &QLocalSocket::disconnected, this, [=, this] {
            guest->deleteLater();
            giveBack(number);
        });
        guest->write(QByteArray::number(number));
    }
}

void Clients::join(const QStringList &command)
{
    auto *service = new QLocalSocket(this);
    service->setSocketOptions(QLocalSocket::AbstractNamespaceOption);
    service->connectToServer(name);
    if (!service->waitForReadyRead(60'000)) {
        std::fprintf(stderr, "The local service that is running does not answer.\n");
        return emit ended(1);
    }
    std::printf("Tovani is already running: this opens one more client on its service.\n");
    std::fflush(stdout);
    run(command, service->readAll().toInt());
}

void Clients::run(const QStringList &command, int number)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("TOVANI_SERVICE", configurationFile());
    // A home that was named is used as named.
    if (number > 1 && !environment.contains("TOVANI_HOME"))
        environment.insert("TOVANI_HOME", folder + "/client" + QString::number(number));

    const auto end = [this, number](int code) {
        ownCode = code;
        giveBack(number);
    };
    auto *client = new QProcess(this);
    client->setProcessEnvironment(environment);
    client->setProcessChannelMode(QProcess::ForwardedChannels);
    client->setInputChannelMode(QProcess::ForwardedInputChannel); // it may be a debugger
    client->setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
    connect(client, &QProcess::finished, this, [end](int code, QProcess::ExitStatus status) {
        if (status == QProcess::CrashExit)
            std::fprintf(stderr, "The client has ended unexpectedly.\n");
        end(status == QProcess::CrashExit ? 1 : code);
    });
    connect(client, &QProcess::errorOccurred, this, [end, client](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart)
            return;
        std::fprintf(stderr, "The client cannot start: %s\n", qPrintable(client->errorString()));
        end(1);
    });
    client->start(command.first(), command.mid(1));
}

}
