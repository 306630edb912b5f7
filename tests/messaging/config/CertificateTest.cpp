#include "messaging/config/CPHostModel.h"
#include "messaging/config/HttpExchange.h"
#include "tests/support/SecureServer.h"

#include <gtest/gtest.h>

TEST(Certificates, AreCheckedAgainstTheNameBehindAnAddress)
{
    const Identity identity = identityOf("rest.example.com");
    const SecureServer server(identity, "hello");
    const auto ask = [&](const QString &domain) {
        const CPHostModel host{
            .domain = domain, .ip = "127.0.0.1:" + QString::number(server.serverPort()), .protocol = "https"};
        QNetworkRequest request(QUrl(host.serverPath() + "/"));
        host.nameIn(request);
        return HttpExchange::instance().send(request, "GET").body;
    };

    const Trust trust(identity);
    EXPECT_EQ(ask("rest.example.com"), "hello");
    EXPECT_EQ(ask("other.example.com"), "");
}
