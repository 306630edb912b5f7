#pragma once

#include <QByteArray>

#include <functional>
#include <stop_token>

/// A viewer's connection to one topic of the message service, on a thread of its own. It connects again a second after
/// a loss, but not after a refusal. libmosquitto is a module that is loaded with the first one.
class BrokerLink
{
public:
    struct Settings {
        QByteArray host;
        int port = 1883;
        /// The host's address that is alive, or nothing when any will do. It may wait, on the link's thread.
        std::function<QByteArray(std::stop_token)> living = {};
        QByteArray authorities; // a file of certificates; empty for plain TCP
        QByteArray user, password;
        QByteArray clientId, topic;
    };

    /// Called on the link's thread, and never after stop().
    struct Events {
        std::function<void(QByteArrayView payload)> received;
        std::function<void(bool connected)> changed;
    };

    using Maker = BrokerLink *(const Settings &, const Events &);

    /// Waits for the thread.
    virtual ~BrokerLink() = default;

    /// What is given while there is no connection goes out with the next.
    virtual void publish(const QByteArray &payload) = 0;

    /// The way to the service is another now: leaves the connection, and makes a new one.
    virtual void connectAnew() = 0;

    /// Returns at once; the link unsubscribes and disconnects.
    virtual void stop() = 0;
};
