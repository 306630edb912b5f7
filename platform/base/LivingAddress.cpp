#include "platform/base/LivingAddress.h"

#include <QEventLoop>
#include <QHostInfo>
#include <QNetworkProxy>
#include <QSignalBlocker>
#include <QSslSocket>
#include <QTimer>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds headStart = 250ms, longestSearch = 10s;

using Answer = std::function<void(const QHostAddress &living)>;

// Answers once, later and only while the asker lives, who owns it.
class Search : public QObject
{
public:
    Search(const QString &host, quint16 port, QObject *asker, Answer done)
        : QObject(asker), port(port), done(std::move(done))
    {
        next.setSingleShot(true);
        next.callOnTimeout(this, &Search::tryNext);
        QHostInfo::lookupHost(host, this, [this](const QHostInfo &found) {
            waiting = found.addresses();
            if (waiting.size() < 2)
                return end({});
            QTimer::singleShot(longestSearch, this, [this] { end({}); });
            tryNext();
        });
    }

private:
    // The families take turns, because mostly it is a whole one that is dead.
    void tryNext()
    {
        if (waiting.isEmpty())
            return;
        const auto other = std::ranges::find_if(
            waiting, [this](const QHostAddress &each) { return each.protocol() != last.protocol(); });
        last = waiting.takeAt(other == waiting.end() ? 0 : other - waiting.begin());
        auto *socket = new QTcpSocket(this);
        socket->setProxy(QNetworkProxy::NoProxy);
        connect(
            socket, &QTcpSocket::connected, this, [this, address = last] { end(address); }, Qt::QueuedConnection);
        connect(socket, &QTcpSocket::errorOccurred, this, &Search::failed, Qt::QueuedConnection);
        ++trying;
        next.start(headStart);
        socket->connectToHost(last, port);
    }

    void failed()
    {
        if (--trying == 0 && waiting.isEmpty())
            end({});
        else
            tryNext();
    }

    void end(const QHostAddress &living)
    {
        deleteLater();
        // It may end the asker, and this with it.
        if (const Answer answer = std::exchange(done, {}))
            answer(living);
    }

    const quint16 port;
    Answer done;
    QList<QHostAddress> waiting;
    QHostAddress last;
    QTimer next;
    int trying = 0;
};

bool isConnecting(const QAbstractSocket &socket)
{
    return socket.state() == QAbstractSocket::HostLookupState || socket.state() == QAbstractSocket::ConnectingState;
}

}

QHostAddress addresses::living(const QString &host, quint16 port, std::stop_token stop)
{
    QHostAddress found;
    QEventLoop loop;
    new Search(host, port, &loop, [&](const QHostAddress &living) {
        found = living;
        loop.quit();
    });
    const std::stop_callback leave(
        stop, [&loop] { QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection); });
    loop.exec();
    return found;
}

void addresses::hurry(QAbstractSocket &socket, const QString &host, quint16 port,
                      std::function<void(const QString &)> connectTo)
{
    QTimer::singleShot(headStart, &socket, [=, &socket] {
        if (!isConnecting(socket))
            return;
        new Search(host, port, &socket, [=, &socket](const QHostAddress &living) {
            if (living.isNull() || !isConnecting(socket))
                return;
            {
                const QSignalBlocker quiet(socket); // nobody should take this for a failure
                socket.abort();
            }
            connectTo(living.toString());
        });
    });
}

void addresses::hurry(QObject &webSocket, const QUrl &address)
{
    // It connects by name only; but the connection is a child of its own, of which the newest counts.
    const auto connections = webSocket.findChildren<QAbstractSocket *>(Qt::FindDirectChildrenOnly);
    if (connections.isEmpty())
        return;
    QAbstractSocket *const connection = connections.last();
    const auto port = quint16(address.port(address.scheme() == "wss" ? 443 : 80));
    hurry(*connection, address.host(), port, [=, host = address.host()](const QString &living) {
        if (auto *secure = qobject_cast<QSslSocket *>(connection))
            secure->connectToHostEncrypted(living, port, host);
        else
            connection->connectToHost(living, port);
    });
}
