#include "service/LocalService.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QLoggingCategory>
#include <QProcess>
#include <QStandardPaths>

#include <csignal>
#include <cstdio>

#include <sys/prctl.h>

namespace {

/// Runs a client beside the service. Whichever ends first, the other ends with it.
void accompany(const QStringList &command)
{
    auto *client = new QProcess(QCoreApplication::instance());
    client->setProcessChannelMode(QProcess::ForwardedChannels);
    client->setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
    QObject::connect(client, &QProcess::finished, [](int code, QProcess::ExitStatus status) {
        if (status == QProcess::CrashExit)
            std::fprintf(stderr, "The client has ended unexpectedly.\n");
        QCoreApplication::exit(status == QProcess::CrashExit ? 1 : code);
    });
    QObject::connect(client, &QProcess::errorOccurred, [=](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart)
            return;
        std::fprintf(stderr, "The client cannot start: %s\n", qPrintable(client->errorString()));
        QCoreApplication::exit(1);
    });
    client->start(command.first(), command.mid(1));
}

}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    application.setApplicationName("tovani-service");

    QCommandLineParser options;
    options.setApplicationDescription("The service that the Tovani client talks to, on this machine.");
    options.addHelpOption();
    options.addOptions({{"port", "The port to listen on.", "number", "8090"},
                        {"state", "The folder for what students change.", "folder",
                         QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)}});
    options.addPositionalArgument("client", "A client to run as soon as the service is ready.", "[-- client...]");
    options.process(application);

    QLoggingCategory::setFilterRules("qt.httpserver.warning=false"); // what matters of them is told below
    const LocalService service(options.value("port").toUShort(), options.value("state"));
    if (!service.isRunning()) {
        std::fprintf(stderr, "The local service cannot start: port %s is taken. Perhaps Tovani is already running.\n",
                     qPrintable(options.value("port")));
        return 1;
    }
    std::printf("Accounts to sign in with:\n");
    for (const QJsonValue account : service.accounts())
        std::printf("  %s  %s  %s\n", qPrintable(account["mobile"].toString()), qPrintable(account["pass"].toString()),
                    qPrintable(account["about"].toString()));
    std::printf("Codes, pushes and tutoring messages: %s\n", qPrintable(service.address()));
    std::fflush(stdout);
    if (const QStringList client = options.positionalArguments(); !client.isEmpty())
        QMetaObject::invokeMethod(
            &application, [=] { accompany(client); }, Qt::QueuedConnection);
    return application.exec();
}
