#pragma once

#include "messaging/base/Clock.h"
#include "messaging/calls/ice/IceAgent.h"
#include "messaging/calls/sockets/CallSocket.h"
#include "messaging/calls/wire/relay.h"

#include <QJsonArray>

#include <deque>

class KeptSockets;

/// Finds the way through the relay. It registers a socket for each channel, proves with a second ICE session inside
/// the relay's messages that the other party is there, and then the controlling side selects the relay, if asked to.
class confice
{
public:
    struct Options {
        /// This party's entry of the relay section.
        QJsonObject entry;
        IceRole role;
        IceCredentials local, remote;
        /// Once, with the final state. It must not end this object.
        std::function<void()> ended;
    };

    /// Null when the entry is of no use or no socket can be had.
    static std::unique_ptr<confice> confice_create(Options options);

    void confice_kick_reg();
    /// The relay is selected when this has been called and the checks have succeeded, in either order.
    void confice_kick_select_relay();
    void confice_cancel();

    bool isFinal() const { return state == CONF_OP_FINAL; }
    /// Both give nothing unless the relay was selected.
    QJsonArray build_relay_pairs_json() const;
    void confice_get_sockets(KeptSockets &kept) const;

private:
    enum State {
        CONF_OP_IDLE,
        CONF_OP_REGING,
        CONF_OP_REGED,
        CONF_OP_CHECKING,
        CONF_OP_CHECKED,
        CONF_OP_SELECTING,
        CONF_OP_FINAL = 99
    };

    struct confice_channel {
        std::uint32_t component;
        relay::Member member;
        std::optional<CallSocket> socket = {};
        /// On loopback: what the ICE agent takes for the other party.
        std::optional<CallSocket> bridge = {};
        std::uint32_t transaction = 0;
        bool isRegistered = false, isSelected = false;
    };

    explicit confice(Options options);

    bool addChannel(const QJsonValue &channelId);
    void repeat(const QString &what, std::function<void(confice_channel &)> send, Clock::Duration until);
    void send(confice_channel &channel, relay::Message message) const;
    void confice_on_data_recvfrom(confice_channel &channel, media::ByteSpan datagram);
    void takeAnswer(confice_channel &channel, const relay::Answer &answer);
    void takeMessage(confice_channel &channel, const relay::Message &message);
    bool startChecks();
    void on_ccc_ice_complete(bool success);
    void confice_send_select_relay();
    void confice_check_all_selected(confice_channel &selected);
    void end(bool success, const QString &why);

    const Options options;
    const Endpoint server;
    const std::uint32_t sessionId;
    std::deque<confice_channel> channels;
    std::unique_ptr<IceAgent> agent;
    Alarm retransmission;
    State state = CONF_OP_IDLE;
    bool isArmed = false, hasSucceeded = false;
};
