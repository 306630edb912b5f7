// From starting the client to its first painted screen, against an empty Qt Widgets window. It needs a display.

#include "bench/compare.h"

#include "platform/base/UserDefaults.h"
#include "service/LocalService.h"

#include <QCoreApplication>
#include <QDir>
#include <QJsonDocument>
#include <QProcess>
#include <QTemporaryDir>

namespace {

/// Runs a program, named from this one's folder, until it has painted.
void start(const QString &program, const QString &home = {})
{
    const QDir here(QCoreApplication::applicationDirPath());
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LD_PRELOAD", here.filePath("libbench_first_paint.so"));
    environment.insert("TOVANI_HOME", home);
    QProcess process;
    process.setProcessEnvironment(environment);
    process.start(here.filePath(program));
    if (!process.waitForFinished() || process.exitStatus() != QProcess::NormalExit || process.exitCode() != 0)
        qFatal("%s has painted nothing: %s", qPrintable(program), process.readAllStandardError().constData());
}

void talkTo(const LocalService &service, const QString &configuration)
{
    QJsonObject hosts;
    for (const char *host : {"api", "upload", "socket", "push"})
        hosts[host] = service.address();
    QFile file(configuration);
    if (!file.open(QFile::WriteOnly) || file.write(QJsonDocument(hosts).toJson()) < 0)
        qFatal("%s", qPrintable(file.errorString()));
    qputenv("TOVANI_CONFIGURATION", configuration.toUtf8());
}

}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    LocalService service;
    talkTo(service, folder.filePath("configuration.json"));
    const auto startEmpty = [] { start("bench_empty_window"); };

    int homes = 0;
    QString home;
    compare(
        "the very first start: guide pages",
        [&] {
            home = folder.filePath(QString::number(++homes));
            start("../tovani", home);
        },
        startEmpty);

    UserDefaults settings(home + "/Library/Preferences.plist");
    settings.set("LoadBasicData_3", "Yes");
    settings.set("firstStart_1", true);
    settings.set("school_s", true); // as a sign-in leaves it; without a school a prompt would lie over the page
    settings.set("token", service.signIn("13800000001"));
    settings.synchronize();
    compare(
        "every later start: home page", [&] { start("../tovani", home); }, startEmpty);
    std::puts("aim: a speed of 0.67 or more");
}
