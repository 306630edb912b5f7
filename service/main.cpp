/*
 * Starts the program in one of two roles. The first process for a state folder becomes the
 * service: it listens, starts the side servers, announces its configuration and prints the
 * accounts, in that order. A later one can only open a client with the service that is already
 * there. Both then sit in the event loop until the clients' ended signal supplies the exit code.
 */
#include "service/Clients.h"
#include "service/LocalService.h"
#include "service/servers/ChildServer.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QLoggingCategory>
#include <QStandardPaths>

#include <cstdio>

namespace {

// Used when no port is given. The help text in main() spells the number out again, so change both.
constexpr quint16 usualPort = 8090;

int fail(const QString &why)
{
    std::fprintf(stderr, "The local service cannot start: %s\n", qPrintable(why));
    return 1;
}

// The service is of use without them, so one that fails is only told of.
void startServers(LocalService &service)
{
    service.leaveSampleMessages();
    // The list calls all four in the order written before the first failure is printed; one that
    // fails does not keep the next from starting.
    for (const auto &failure :
         {service.startChat(), service.startCalls(), service.startLive(), service.startClassroom()})
        if (failure)
            std::fprintf(stderr, "%s\n", qPrintable(*failure));
}

void introduce(const LocalService &service)
{
    std::printf("Accounts to sign in with:\n");
    for (const QJsonValue account : service.accounts())
        std::printf("  %s  %s  %s\n", qPrintable(account["mobile"].toString()), qPrintable(account["pass"].toString()),
                    qPrintable(account["about"].toString()));
    std::printf("Codes, pushes and tutoring messages: %s\n", qPrintable(service.desk()));
    // Into a pipe or a file stdout is buffered, and the accounts would stay unseen while the
    // service runs.
    std::fflush(stdout);
}

}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    // Must come before the default of "state" is worked out below, since that folder's path
    // contains the name.
    application.setApplicationName("tovani-service");

    QCommandLineParser options;
    options.setApplicationDescription("The service that the Tovani client talks to, on this machine.");
    options.addHelpOption();
    options.addOptions({{"port", "The port to listen on; otherwise 8090 or, if that is taken, a free one.", "number"},
                        {"state", "The folder for what students change.", "folder",
                         QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)}});
    options.addPositionalArgument("client", "A client to run as soon as the service is ready.", "[-- client...]");
    options.process(application);
    QLoggingCategory::setFilterRules("qt.httpserver.warning=false"); // what matters of them is told below

    // What follows "--" is left whole: "--port 9000 -- client --fast" gives "client" and "--fast".
    const QStringList command = options.positionalArguments();
    // Stays empty in a process that only opens a client. Declared before clients, so it is
    // destroyed after them.
    std::optional<LocalService> service;
    service::Clients clients(options.value("state"));
    if (clients.becomeTheService()) {
        // A port that was asked for is taken as it is, with no search for another.
        const quint16 port =
            options.isSet("port") ? options.value("port").toUShort() : service::ChildServer::freePort(usualPort);
        if (!service.emplace(port, options.value("state")).isRunning())
            return fail(QString("port %1 is taken.").arg(port));
        // Before the announcement, so that whoever reads the configuration finds the servers
        // already tried.
        startServers(*service);
        if (!clients.announce(service->clientConfiguration()))
            return fail("its folder cannot be written.");
        introduce(*service);
    } else if (command.isEmpty()) {
        return fail("it is already running.");
    }

    // Queued, because exit() does nothing before exec() has begun, and a client may end as early
    // as in open().
    QObject::connect(&clients, &service::Clients::ended, &application, &QCoreApplication::exit, Qt::QueuedConnection);
    if (!command.isEmpty())
        clients.open(command);
    return application.exec();
}
