#include "platform/base/LivingAddress.h"
#include "tests/support/TwoAddresses.h"
#include "tests/support/waitFor.h"

#include <thread>

namespace {

class LivingAddress : public testing::Test
{
protected:
    void SetUp() override { ASSERT_TRUE(server.listen(QHostAddress::LocalHost)); }

    QTcpServer server;
};

}

TEST_F(LivingAddress, TheOneThatTakesAConnectionIsFoundWhereThereIsAChoice)
{
    const TwoAddresses two(server.serverPort());
    for (const auto &[host, expected] : {std::pair{TwoAddresses::host, TwoAddresses::living}, {"127.0.0.1", ""}}) {
        QHostAddress found;
        std::jthread asker(
            [&, host = host](std::stop_token stop) { found = addresses::living(host, server.serverPort(), stop); });
        asker.join();
        EXPECT_EQ(found, QHostAddress(expected)) << host;
    }
}

TEST_F(LivingAddress, ASocketGoesOverToItWithoutAWord)
{
    const TwoAddresses two(server.serverPort());
    QList<QAbstractSocket::SocketState> states;
    QTcpSocket socket; // tells of its end too
    QObject::connect(&socket, &QTcpSocket::stateChanged, [&](auto state) { states << state; });
    socket.connectToHost(TwoAddresses::host, server.serverPort());
    addresses::hurry(socket, TwoAddresses::host, server.serverPort(),
                     [&](const QString &living) { socket.connectToHost(living, server.serverPort()); });
    EXPECT_TRUE(waitFor([&] { return socket.state() == QTcpSocket::ConnectedState; }, 15'000));
    EXPECT_FALSE(states.contains(QAbstractSocket::UnconnectedState));
}
