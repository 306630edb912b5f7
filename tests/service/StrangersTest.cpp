/*
 * Sends handwritten requests to the service through plain sockets and compares the status with the
 * one each row expects. Writing them by hand gives full control of Host, Origin and
 * Sec-Fetch-Site, which a browser fills in itself and by which the service must tell its own pages
 * from others.
 */
#include "tests/service/ServiceTest.h"

#include <QTcpSocket>

namespace {

using StrangersTest = ServiceTest;

TEST_F(StrangersTest, OtherWebSitesNeitherReadNorAct)
{
    const int port = QUrl(service.address()).port();
    const QString own = QString("Host: 127.0.0.1:%1\r\n").arg(port);
    const QString ownPage = own + "Sec-Fetch-Site: same-origin\r\nOrigin: " + service.address() + "\r\n";
    // A script's request names the page's origin, while an embedded picture, as below, may carry
    // no Origin and show only Sec-Fetch-Site.
    const QString script = own + "Origin: https://other.example\r\n";
    const QString picture = own + "Sec-Fetch-Site: cross-site\r\n";
    const QString upgrade = "Upgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\n"
                            "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n";
    const QString desk = QUrl(service.desk()).path();
    struct Case {
        QString request;
        QString headers;
        int status;
    };
    for (const auto &[request, headers, status] : {
             Case{"GET " + desk + "state", own, 200},
             {"GET /desk/state", own, 404}, // as another user of the machine might ask
             {"GET " + desk + "state", "Host: localhost\r\n", 200},
             {"GET " + desk + "state", "Host: other.example\r\n", 403},
             {"GET " + desk + "state", "Host: 127.0.0.1.other.example\r\n", 403},
             {"POST " + desk + "push?text=a", ownPage, 200},
             {"POST " + desk + "push?text=a", script, 403},
             {"POST " + desk + "push?text=a", own + "Origin: null\r\n", 403},
             {"GET " + desk + "push?text=a", own, 405},
             {"GET " + desk + "tutor?type=10", own, 405},
             {"GET /login/do_login?mobile=13800000001&pass=tovani123", picture, 403},
             {"GET /pictures/answers/proof.png", picture, 200},
             {"GET /push", own + upgrade, 101},
             {"GET /push", script + upgrade, 404},
             {"GET /push", "Host: other.example\r\n" + upgrade, 404},
         }) {
        // A fresh connection for each row keeps the rest of one answer out of the next.
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, port);
        socket.write((request + " HTTP/1.1\r\n" + headers + "\r\n").toUtf8());
        ASSERT_TRUE(socket.waitForReadyRead());
        // "HTTP/1.1 403 Forbidden" gives 403, and a line without a second word gives 0, which no
        // row expects.
        EXPECT_EQ(socket.readLine().split(' ').value(1).toInt(), status) << qPrintable(request) << '\n'
                                                                         << qPrintable(headers);
    }
}

}
