#include "service/LocalService.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QStandardPaths>

#include <cstdio>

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
    options.process(application);

    const LocalService service(options.value("port").toUShort(), options.value("state"));
    if (!service.isRunning()) {
        std::fprintf(stderr, "The local service cannot start: port %s is taken.\n", qPrintable(options.value("port")));
        return 1;
    }
    std::printf("Accounts to sign in with:\n");
    for (const QJsonValue account : service.accounts())
        std::printf("  %s  %s  %s\n", qPrintable(account["mobile"].toString()), qPrintable(account["pass"].toString()),
                    qPrintable(account["about"].toString()));
    std::printf("Codes, pushes and tutoring messages: %s\n", qPrintable(service.address()));
    std::fflush(stdout);
    return application.exec();
}
