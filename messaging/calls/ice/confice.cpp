/*
 * Negotiates a relayed path over one socket for each channel. Registration is resent until each
 * channel is acknowledged; then a local ICE agent runs its checks against loopback bridges, which
 * carry its packets to and from the relay. Once the checks succeed, the controlling side sends
 * Select on each channel if it has been armed, and the controlled side answers with Selected. The
 * state only moves forward, and messages that do not fit it are dropped. Success, failure and
 * cancelling all pass through end(), which tells the owner once.
 */
#include "messaging/calls/ice/confice.h"

#include "messaging/calls/ice/iceLog.h"
#include "messaging/calls/sockets/KeptSockets.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;
using relay::Message;

namespace {

// A step is sent at 0, 200 and so on up to 3800 ms, some 20 times at most, and fails at 4000.
constexpr auto retransmissionInterval = 200ms, patience = 4000ms;

}

confice::confice(Options given)
    : options(std::move(given)),
      server(Endpoint::of(options.entry["serverIp"].toString(), options.entry["serverPort"].toInteger())),
      sessionId(options.entry["sessionId"].toInteger())
{
}

std::unique_ptr<confice> confice::confice_create(Options options)
{
    std::unique_ptr<confice> made(new confice(std::move(options)));
    const QJsonObject &entry = made->options.entry;
    // channelId is required, while vchannelId counts only if it is a number. The order matters:
    // they become components 1 and 2, which the reader of the result takes for audio and video.
    if (made->server.isNull() || !made->addChannel(entry["channelId"])
        || (entry["vchannelId"].isDouble() && !made->addChannel(entry["vchannelId"])))
        return nullptr;
    return made;
}

bool confice::addChannel(const QJsonValue &channelId)
{
    const relay::Member member{options.entry["conferenceId"].toString().toStdString(),
                               std::uint32_t(channelId.toInteger()), options.entry["rcode"].toString().toStdString()};
    // The callbacks of the socket and of the bridge keep this reference, so the channels live in a
    // deque, where appending moves no element.
    confice_channel &channel = channels.emplace_back(std::uint32_t(channels.size() + 1), member);
    channel.socket.emplace(server,
                           [&, this](media::ByteSpan datagram) { confice_on_data_recvfrom(channel, datagram); });
    return member.fitsPackets() && channel.socket->bind({});
}

void confice::confice_kick_reg()
{
    if (state != CONF_OP_IDLE)
        return;
    state = CONF_OP_REGING;
    iceLog("kicked reg at " + server.text());
    const auto send = [this](confice_channel &channel) {
        channel.socket->send(relay::Request{relay::RegistrationKind, sessionId, channel.member}.bytes());
    };
    repeat("reg", send, Clock::now() + patience);
}

// Sends on every channel, answered or not, and then sets itself again. The limit is a fixed
// moment, so repeating does not extend it. Whoever completes the step must cancel or replace the
// alarm.
void confice::repeat(const QString &what, std::function<void(confice_channel &)> send, Clock::Duration until)
{
    if (Clock::now() >= until)
        return end(false, what + " timeout");
    std::ranges::for_each(channels, send);
    retransmission.set(retransmissionInterval, [=, this] { repeat(what, send, until); });
}

void confice::send(confice_channel &channel, Message message) const
{
    message.sessionId = sessionId;
    message.component = channel.component;
    channel.socket->send(message.bytes());
}

void confice::confice_on_data_recvfrom(confice_channel &channel, media::ByteSpan datagram)
{
    if (const auto answer = relay::Answer::readChecked(datagram))
        return takeAnswer(channel, *answer);
    const auto message = Message::read(datagram);
    if (message && message->sessionId == sessionId && message->component == channel.component)
        takeMessage(channel, *message);
    else if (message)
        iceLog(QString("got packet with session %1, comp_id %2, drop").arg(message->sessionId).arg(message->component));
    else if (!isFinal() && datagram[0] != relay::QuitKind && datagram[0] != relay::HeartbeatKind)
        iceLog(QString::asprintf("unknown or damaged packet of type 0x%02x", datagram[0]));
}

void confice::takeAnswer(confice_channel &channel, const relay::Answer &answer)
{
    // The request carries the session's number, and the answer must bring it back as its sequence.
    // Copies that arrive after the step fail the test of the state.
    if (state != CONF_OP_REGING || answer.kind != relay::RegistrationKind || answer.sequence != sessionId)
        return;
    // A refusal is only logged: the requests go on, and the timeout decides.
    if (answer.status != answer.ok)
        return iceLog(QString("reg ack error status %1").arg(answer.status));
    channel.isRegistered = true;
    if (!std::ranges::all_of(channels, &confice_channel::isRegistered))
        return;
    iceLog("all channel reg, start nego");
    // The alarm must stop here, or it would go on resending and end the session as timed out in
    // the middle of the checks.
    retransmission.cancel();
    state = CONF_OP_REGED;
    if (!startChecks())
        return end(false, "start check fail!!!");
    state = CONF_OP_CHECKING;
}

void confice::takeMessage(confice_channel &channel, const Message &message)
{
    if (message.type == Message::Ice && channel.bridge) {
        // Towards the agent, which sees the packet come from the address that it takes for the
        // other party.
        channel.bridge->send(message.payload);
    } else if (message.type == Message::Select && options.role == IceRole::Controlled
               && (state == CONF_OP_CHECKED || hasSucceeded)) {
        // Also after the end: the first answer may have been lost.
        send(channel, {.type = Message::Selected, .transaction = message.transaction, .payload = message.payload});
        // After the end this changes nothing more, as end() returns at once in the final state.
        confice_check_all_selected(channel);
    } else if (message.type == Message::Selected && state == CONF_OP_SELECTING
               && message.transaction == channel.transaction) {
        confice_check_all_selected(channel);
    } else if (!isFinal()) {
        iceLog(QString("got message of type %1 in state %2, drop").arg(message.type).arg(state));
    }
}

bool confice::startChecks()
{
    agent = IceAgent::create({.role = options.role,
                              .components = int(channels.size()),
                              .localAddress = QHostAddress::LocalHost,
                              .credentials = options.local,
                              .completed = [this](bool success) { on_ccc_ice_complete(success); }});
    if (!agent)
        return false;
    QList<IceCandidate> bridges;
    for (confice_channel &channel : channels) {
        // The bridge sends to the agent's host candidate and is itself offered as the component's
        // only remote one. So a check goes from the agent to the bridge to the relay, and what
        // returns comes through takeMessage().
        const IceCandidate own = agent->candidates(channel.component).value(0);
        channel.bridge.emplace(own.address, [&, this](media::ByteSpan packet) { send(channel, {.payload = packet}); });
        if (!channel.bridge->bind({QHostAddress::LocalHost}))
            return false;
        bridges << IceCandidate{own.component, "host", "relay", own.priority, channel.bridge->local()};
    }
    return agent->startChecks(options.remote, bridges);
}

void confice::on_ccc_ice_complete(bool success)
{
    if (state != CONF_OP_CHECKING)
        return;
    if (!success)
        return end(false, "conf-ice: nego fail");
    iceLog("conf-ice: complete with 0");
    state = CONF_OP_CHECKED;
    confice_send_select_relay();
}

void confice::confice_kick_select_relay()
{
    isArmed = true;
    confice_send_select_relay();
}

void confice::confice_send_select_relay()
{
    // Reached from both events, the arming and the success of the checks; the later one passes.
    // The controlled side never gets past this and waits for Select instead.
    if (state != CONF_OP_CHECKED || !isArmed || options.role != IceRole::Controlling)
        return;
    state = CONF_OP_SELECTING;
    iceLog("kicked select relay");
    // Drawn once for the whole step, so that repeated requests share a number and an answer to any
    // of them counts.
    for (confice_channel &channel : channels)
        channel.transaction = QRandomGenerator::global()->bounded(1'000'000);
    const auto select = [this](confice_channel &channel) {
        send(channel, {.type = Message::Select, .transaction = channel.transaction});
    };
    repeat("select relay", select, Clock::now() + patience);
}

void confice::confice_check_all_selected(confice_channel &selected)
{
    selected.isSelected = true;
    if (std::ranges::all_of(channels, &confice_channel::isSelected))
        end(true, "all channel select relay done, change to final state");
}

void confice::confice_cancel() { end(false, "confice: cancelling"); }

void confice::end(bool success, const QString &why)
{
    if (isFinal())
        return;
    iceLog(why);
    retransmission.cancel();
    // Set before ended(), whose receiver asks isFinal() and may read the result at once.
    state = CONF_OP_FINAL;
    hasSucceeded = success;
    options.ended();
}

QJsonArray confice::build_relay_pairs_json() const
{
    QJsonArray pairs;
    if (!hasSucceeded)
        return pairs;
    for (const confice_channel &channel : channels) {
        const int component = int(channel.component);
        const auto end = [&](const char *type, const Endpoint &at) {
            return QJsonObject{{"component", component},
                               {"type", type},
                               {"ip", at.address.toString()},
                               {"port", at.port},
                               {"protocol", "udp"}};
        };
        // The remote end is the relay's server, not the other party, together with what the
        // channel was registered under.
        QJsonObject remote = end("relayMS", server);
        remote["conferenceId"] = options.entry["conferenceId"];
        remote["rcode"] = options.entry["rcode"];
        remote["channelId"] = qint64(channel.member.channelId);
        pairs << QJsonObject{
            {"comp_id", component}, {"local", end("host", channel.socket->local())}, {"remote", remote}};
    }
    return pairs;
}

void confice::confice_get_sockets(KeptSockets &kept) const
{
    if (!hasSucceeded)
        return;
    for (const confice_channel &channel : channels)
        kept.keep(channel.socket->descriptor(), channel.socket->local().port);
}
