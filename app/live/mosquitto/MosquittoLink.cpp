#include "app/live/comments/BrokerLink.h"
#include "media/LostPath.h"

#include <QList>

#include <condition_variable>
#include <thread>

#include <mosquitto.h>
#include <sys/socket.h>

namespace {

constexpr int keepAlive = 40;
constexpr int atLeastOnce = 1;
constexpr std::chrono::seconds longestSilence{8}; // as for the picture
constexpr std::chrono::seconds settling{3};

// Only its own thread calls the library.
class MosquittoLink : public BrokerLink
{
public:
    MosquittoLink(const Settings &settings, const Events &events)
        : settings(settings), events(events), thread([this](std::stop_token stop) { run(stop); })
    {
    }

    void publish(const QByteArray &payload) override
    {
        const std::scoped_lock lock(mutex);
        outbox.append(payload);
    }

    void connectAnew() override { isPathLost = true; }

    void stop() override
    {
        thread.request_stop();
        const std::scoped_lock lock(mutex);
        events = {};
    }

private:
    using Clock = std::chrono::steady_clock;

    static MosquittoLink &self(void *link) { return *static_cast<MosquittoLink *>(link); }

    void run(std::stop_token stop)
    {
        const std::unique_ptr<mosquitto, decltype(&mosquitto_destroy)> owned(
            mosquitto_new(settings.clientId.constData(), true, this), mosquitto_destroy);
        client = owned.get();
        if (!client || !configure()) {
            qWarning("The live chat's settings cannot be used");
            return tell(false);
        }
        while (!stop.stop_requested() && !isRefused) {
            converse(stop);
            tell(false);
            std::unique_lock lock(mutex);
            std::condition_variable_any().wait_for(lock, stop, spread(std::chrono::seconds(1)), [] { return false; });
        }
    }

    bool configure()
    {
        mosquitto_connect_callback_set(client, [](mosquitto *, void *link, int code) { self(link).answered(code); });
        mosquitto_subscribe_callback_set(client,
                                         [](mosquitto *, void *link, int, int, const int *) { self(link).tell(true); });
        mosquitto_message_callback_set(
            client, [](mosquitto *, void *link, const mosquitto_message *message) { self(link).receive(*message); });
        // A topic with a wildcard would listen to every room.
        return mosquitto_pub_topic_check(settings.topic) == MOSQ_ERR_SUCCESS && !settings.topic.isEmpty()
            && mosquitto_int_option(client, MOSQ_OPT_PROTOCOL_VERSION, MQTT_PROTOCOL_V31) == MOSQ_ERR_SUCCESS
            && mosquitto_username_pw_set(client, settings.user, settings.password) == MOSQ_ERR_SUCCESS
            && (settings.authorities.isEmpty()
                || mosquitto_tls_set(client, settings.authorities, nullptr, nullptr, nullptr, nullptr)
                    == MOSQ_ERR_SUCCESS);
    }

    void converse(std::stop_token stop)
    {
        isPathLost = false;
        int result = connect(settings.living(stop));
        noticeLostPath(mosquitto_socket(client), longestSilence);
        StuckLink link;
        while (result == MOSQ_ERR_SUCCESS && !stop.stop_requested() && !hasLostPath()
               && !link.isStuck(mosquitto_socket(client))) {
            result = mosquitto_loop(client, 50, 1);
            if (isAccepted)
                sendOutbox();
        }
        if (std::exchange(isAccepted, false) && stop.stop_requested() && result == MOSQ_ERR_SUCCESS) {
            mosquitto_unsubscribe(client, nullptr, settings.topic);
            mosquitto_disconnect(client);
        } else {
            endAtOnce(mosquitto_socket(client));
        }
    }

    // Else the system would still deliver what the next connection says again.
    static void endAtOnce(int socket)
    {
        const sockaddr nobody{.sa_family = AF_UNSPEC, .sa_data = {}};
        ::connect(socket, &nobody, sizeof nobody);
    }

    // The chat may find a path lost only when this link has just come back by itself. To leave it again would say twice
    // what is not yet confirmed.
    bool hasLostPath() { return isPathLost.exchange(false) && !(isAccepted && Clock::now() - acceptedAt < settling); }

    // A certificate is made out to the name. Then the address to connect from chooses the family at least.
    int connect(const QByteArray &living)
    {
        const QByteArray &host = living.isEmpty() || !settings.authorities.isEmpty() ? settings.host : living;
        const char *from = living.isEmpty() ? nullptr : living.contains(':') ? "::" : "0.0.0.0";
        return mosquitto_connect_bind_async(client, host, settings.port, keepAlive, from);
    }

    // The session is a clean one: the service has forgotten the subscription with the last connection.
    void answered(int code)
    {
        isAccepted = code == 0;
        isRefused = !isAccepted;
        acceptedAt = Clock::now();
        if (isAccepted)
            mosquitto_subscribe(client, nullptr, settings.topic, atLeastOnce);
        else
            qWarning("The live chat is refused: %s", mosquitto_connack_string(code));
    }

    void sendOutbox()
    {
        std::unique_lock lock(mutex);
        const QByteArrayList payloads = std::exchange(outbox, {});
        lock.unlock();
        for (const QByteArray &payload : payloads)
            if (const int result = mosquitto_publish(client, nullptr, settings.topic, int(payload.size()),
                                                     payload.constData(), atLeastOnce, false))
                qWarning("A comment is held up: %s", mosquitto_strerror(result));
    }

    void receive(const mosquitto_message &message)
    {
        const std::scoped_lock lock(mutex);
        if (events.received)
            events.received({static_cast<const char *>(message.payload), message.payloadlen});
    }

    void tell(bool connected)
    {
        const std::scoped_lock lock(mutex);
        if (std::exchange(told, connected) != connected && events.changed)
            events.changed(connected);
    }

    const Settings settings;
    std::mutex mutex;
    Events events;
    QByteArrayList outbox;
    std::atomic<bool> isPathLost = false;
    mosquitto *client = nullptr;
    bool isAccepted = false, isRefused = false;
    Clock::time_point acceptedAt;
    std::optional<bool> told;
    std::jthread thread;
};

}

extern "C" BrokerLink *makeBrokerLink(const BrokerLink::Settings &settings, const BrokerLink::Events &events)
{
    [[maybe_unused]] static const int initialised = mosquitto_lib_init();
    return new MosquittoLink(settings, events); // the caller owns it
}
