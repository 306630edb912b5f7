/*
 * Runs the built service as a process of its own and checks what it hands its client, how long it
 * stays and what remains after a kill; the last tests call LocalService and ChildServer directly.
 * A Start launches the program with a small shell client, takes the home and the path of a JSON
 * configuration from what that client prints, and leaves it waiting for its file. Starts with the
 * same state folder meet in one service, so a test declares the folder first and it is removed
 * last.
 */
#include "service/LocalService.h"
#include "service/servers/ChildServer.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

#include <QProcess>
#include <QTcpSocket>

namespace {

// The service's program with a client that tells where it is at home, and ends when its file is made.
class Start : public QProcess
{
public:
    // Returns only when the client has spoken, so a second Start made after this one finds the
    // service already running.
    Start(const QString &state, const QString &name, const QString &namedHome = {}) : endFile(state + "/" + name)
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // A value inherited from whoever runs the tests would otherwise pass for a named home.
        environment.remove("TOVANI_HOME");
        if (!namedHome.isEmpty())
            environment.insert("TOVANI_HOME", namedHome);
        setProcessEnvironment(environment);
        // With sh -c the first argument after the script becomes $0, so the path of the end file
        // needs no quoting inside the script.
        start(QCoreApplication::applicationDirPath() + "/../tovani-service",
              {"--state", state, "--port", "0", "--", "sh", "-c",
               R"(echo "<$TOVANI_HOME>$TOVANI_SERVICE<>"; until [ -e "$0" ]; do sleep 0.02; done; exit 7)", endFile});
        QString said;
        // On a timeout or an early end of the program waitForReadyRead gives false, and the open
        // below then fails with whatever was said.
        while (!said.contains("<>") && waitForReadyRead())
            said += readAll();
        // From "</s/client2>/s/conf<>" this takes "/s/client2" as the home and "/s/conf" as the
        // file; from "<>/s/conf<>" the home is empty.
        home = said.section('<', 1).section('>', 0, 0);
        QFile file(said.section('>', 1).section('<', 0, 0));
        EXPECT_TRUE(file.open(QFile::ReadOnly)) << qPrintable(said + readAllStandardError());
        configuration = QJsonDocument::fromJson(file.readAll()).object();
    }

    void endClient() { EXPECT_TRUE(QFile(endFile).open(QFile::WriteOnly)); }

    bool isChatThere() const
    {
        QTcpSocket socket;
        socket.connectToHost("127.0.0.1", configuration["CHIRPA_IM_PORT"].toInt());
        return socket.waitForConnected();
    }

    const QString endFile;
    QString home;
    QJsonObject configuration;
};

TEST(Program, OpensASecondClientOnTheSameServiceAndStaysForIt)
{
    const QTemporaryDir state;
    Start first(state.path(), "first"), second(state.path(), "second");
    EXPECT_TRUE(first.home.isEmpty() && second.home == state.filePath("client2"));
    EXPECT_EQ(second.configuration, first.configuration);
    EXPECT_NE(QUrl(first.configuration["api"].toString()).port(), 8090);

    first.endClient();
    // The first client is gone, but its program holds the service that the second still uses, so
    // it must outlast these 300 ms.
    EXPECT_FALSE(first.waitForFinished(300));
    EXPECT_TRUE(second.isChatThere());
    second.endClient();
    EXPECT_TRUE(second.waitForFinished() && first.waitForFinished());
    // The code is that of its own client, kept although the program ended later.
    EXPECT_EQ(first.exitCode(), 7);
}

TEST(Program, UsesAHomeThatWasNamedAsNamed)
{
    const QTemporaryDir state;
    Start first(state.path(), "first"), second(state.path(), "second", state.filePath("b"));
    EXPECT_EQ(second.home, state.filePath("b"));
    second.endClient();
    first.endClient();
    EXPECT_TRUE(second.waitForFinished() && first.waitForFinished());
}

TEST(Program, TakesItsServersWithItWhenKilled)
{
    const QTemporaryDir state;
    Start service(state.path(), "end");
    ASSERT_TRUE(service.isChatThere());
    // On Unix this is SIGKILL, which leaves the program no chance to stop its servers itself.
    service.kill();
    service.waitForFinished();
    EXPECT_TRUE(waitFor([&] { return !service.isChatThere(); }));
}

TEST(Program, MakesItsFolderForItsOwnerAlone)
{
    const QTemporaryDir parent;
    const LocalService service(0, parent.filePath("state"));
    EXPECT_FALSE(QFile::permissions(parent.filePath("state")) & (QFile::ExeGroup | QFile::ExeOther));
}

TEST(ChildServer, PromisesNoPortTwiceBeforeAnybodyListens)
{
    const quint16 usual = service::ChildServer::freePort();
    // Nothing listens on the first port yet, so only a memory of what was handed out can make the
    // second differ.
    EXPECT_NE(service::ChildServer::freePort(usual), usual);
}

TEST(ChildServer, TellsWhereToReadWhyItEnded)
{
    const QTemporaryDir folder;
    const auto failure = service::ChildServer().start({.program = "/bin/sh",
                                                       .arguments = {"own"},
                                                       .folder = folder.path(),
                                                       .files = {{"own", "echo no"}},
                                                       .answers = [] { return false; }});
    EXPECT_TRUE(failure && failure->contains(folder.filePath("output.log")));
    // "no" and its line feed make 3 bytes, so the log holds the output of the script and nothing
    // else.
    EXPECT_EQ(QFileInfo(folder.filePath("output.log")).size(), 3);
}

}
