#pragma once

#include <QLocalServer>
#include <QSet>

namespace service {

/// The clients that one running service has. Each start of the service's program opens one: the first start is the
/// service as well, and later ones find it by its state folder. Each client has a home of its own.
class Clients : public QObject
{
    Q_OBJECT

public:
    explicit Clients(const QString &stateFolder);

    /// False when another program is the service of that folder already.
    [[nodiscard]] bool becomeTheService();
    /// Tells the clients where the service is; false when that cannot be written.
    [[nodiscard]] bool announce(const QJsonObject &configuration);

    /// Runs a client on this service, or on the one that was there first. Whichever way this program ends, the client
    /// ends with it.
    void open(const QStringList &command);

signals:
    /// No client that this program has to wait for is left. The code is that of its own.
    void ended(int code);

private:
    QString configurationFile() const { return folder + "/client-configuration.json"; }
    int takeNumber();
    void giveBack(int number);
    void admitGuest();
    void join(const QStringList &command);
    void run(const QStringList &command, int number);

    const QString folder, name;
    QLocalServer door;
    /// Of the clients that run now; the first has the usual home.
    QSet<int> numbers;
    /// Nothing for a service that was started alone: it stays when its guests have left.
    std::optional<int> ownCode;
};

}
