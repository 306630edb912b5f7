#include "service/calls/CallRelay.h"

#include <QNetworkDatagram>
#include <QNetworkProxy>
#include <QUuid>

using namespace std::chrono_literals;

namespace service {
namespace {

// Nothing is sent while a call rings.
constexpr auto longestSilence = 10min;
constexpr std::uint8_t refused = 2;

std::string randomCode() { return QUuid::createUuid().toString(QUuid::Id128).toStdString(); }

}

CallRelay::CallRelay()
{
    socket.setProxy(QNetworkProxy::NoProxy);
    socket.bind(QHostAddress::LocalHost);
    QObject::connect(&socket, &QUdpSocket::readyRead, &socket, [this] { read(); });
}

QJsonObject CallRelay::open(const QString &caller, bool withVideo)
{
    std::erase_if(conferences, [](const auto &entry) { return entry.second.life.hasExpired(); });
    const std::string id = randomCode();
    Conference &conference = conferences[id] = {caller, {randomCode(), randomCode()}, {}, longestSilence};
    conference.channels.resize(withVideo ? 2 : 1);
    QJsonObject facts{
        {"conferenceId", id.c_str()},
        {"serverIp", socket.localAddress().toString()},
        {"serverPort", port()},
        {"channelId", 1},
        {"rcodes", QJsonObject{{"caller", conference.rcodes[0].c_str()}, {"callee", conference.rcodes[1].c_str()}}}};
    if (withVideo)
        facts["vchannelId"] = 2;
    return facts;
}

bool CallRelay::remove(const QString &caller, const QString &conferenceId)
{
    const auto found = conferences.find(conferenceId.toStdString());
    if (found == conferences.end() || found->second.caller != caller)
        return false;
    conferences.erase(found);
    return true;
}

void CallRelay::read()
{
    while (socket.hasPendingDatagrams()) {
        const QNetworkDatagram datagram = socket.receiveDatagram();
        if (const QByteArray bytes = datagram.data(); !bytes.isEmpty())
            take(media::asBytes({bytes.begin(), bytes.end()}),
                 {datagram.senderAddress(), quint16(datagram.senderPort())});
    }
}

void CallRelay::take(media::ByteSpan datagram, const Endpoint &sender)
{
    using relay::Answer;
    if (datagram[0] == relay::RegistrationKind || datagram[0] == relay::QuitKind) {
        if (const auto request = relay::Request::read(datagram))
            obey(*request, sender);
        return;
    }
    const auto partner = partnerOf(sender);
    if (datagram[0] != relay::HeartbeatKind) {
        if (partner && !partner->isNull())
            send(datagram, *partner);
    } else if (datagram.size() >= 5) {
        const std::uint32_t counter = media::bigEndian(datagram.subspan(1, 4));
        send(Answer{relay::HeartbeatKind, counter, partner ? Answer::ok : Answer::notRegistered}.bytes(), sender);
    }
}

void CallRelay::obey(const relay::Request &request, const Endpoint &sender)
{
    const auto &[id, channel, rcode] = request.member;
    Endpoint *place = nullptr;
    if (const auto found = conferences.find(id); found != conferences.end()) {
        Conference &conference = found->second;
        for (const std::size_t party : {0, 1})
            if (conference.rcodes[party] == rcode && channel >= 1 && channel <= conference.channels.size())
                place = &conference.channels[channel - 1][party];
    }
    if (request.kind == relay::QuitKind) {
        if (place && *place == sender)
            *place = {};
        return;
    }
    if (place) {
        forget(sender); // the port may have served a call that ended without a word
        *place = sender;
    }
    send(relay::Answer{request.kind, request.sequence, place ? relay::Answer::ok : refused}.bytes(), sender);
}

void CallRelay::forget(const Endpoint &sender)
{
    for (auto &[id, conference] : conferences)
        for (auto &parties : conference.channels)
            std::ranges::replace(parties, sender, Endpoint());
}

// Nothing for a stranger; null while the other party has not come.
std::optional<Endpoint> CallRelay::partnerOf(const Endpoint &sender)
{
    for (auto &[id, conference] : conferences) {
        for (const auto &[first, second] : conference.channels) {
            if (sender == first || sender == second) {
                conference.life.setRemainingTime(longestSilence);
                return sender == first ? second : first;
            }
        }
    }
    return {};
}

void CallRelay::send(media::ByteSpan datagram, const Endpoint &receiver)
{
    socket.writeDatagram(media::asText(datagram).data(), qint64(datagram.size()), receiver.address, receiver.port);
}

}
