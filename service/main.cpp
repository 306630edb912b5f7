#include "service/LocalService.h"

#include <QCoreApplication>
#include <QStandardPaths>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    application.setApplicationName("tovani-service");

    const quint16 port = 8090;
    const LocalService service(port, QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    if (!service.isRunning()) {
        qCritical("The local service cannot start: port %d is taken.", port);
        return 1;
    }
    return application.exec();
}
