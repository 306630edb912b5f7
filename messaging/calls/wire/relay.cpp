#include "messaging/calls/wire/relay.h"

#include <functional>
#include <numeric>

namespace relay {

using media::appendBigEndian;
using media::bigEndian;

namespace {

constexpr std::uint8_t quitSecondByte = 0x66;
constexpr std::size_t answerSize = 8, messageHeaderSize = 18;

std::uint8_t xorOf(ByteSpan bytes) { return std::accumulate(bytes.begin(), bytes.end(), 0, std::bit_xor()); }

Bytes checked(Bytes bytes)
{
    bytes.push_back(xorOf(bytes));
    return bytes;
}

bool isIntact(ByteSpan datagram, std::size_t leastSize) { return datagram.size() >= leastSize && xorOf(datagram) == 0; }

void appendText(Bytes &to, const std::string &text)
{
    to.push_back(std::uint8_t(text.size()));
    media::append(to, media::asBytes(text));
}

// Takes fields off the front; what is not there reads as nothing.
struct Fields {
    ByteSpan rest;
    bool ranShort = false;

    ByteSpan take(std::size_t count)
    {
        ranShort = ranShort || count > rest.size();
        if (ranShort)
            return {};
        const ByteSpan field = rest.first(count);
        rest = rest.subspan(count);
        return field;
    }
    std::uint32_t number(std::size_t width) { return bigEndian(take(width)); }
    std::string text() { return std::string(media::asText(take(number(1)))); }
};

}

std::optional<Request> Request::read(ByteSpan datagram)
{
    Fields fields{datagram};
    const auto kind = Kind(fields.number(1));
    if (kind != RegistrationKind && (kind != QuitKind || fields.number(1) != quitSecondByte))
        return std::nullopt;
    Request request{kind, fields.number(4), {fields.text(), fields.number(4), fields.text()}};
    if (fields.ranShort || fields.rest.size() != 1 || xorOf(datagram) != 0)
        return std::nullopt;
    return request;
}

Bytes Request::bytes() const
{
    Bytes out{kind};
    if (kind == QuitKind)
        out.push_back(quitSecondByte);
    appendBigEndian(out, sequence, 4);
    appendText(out, member.conferenceId);
    appendBigEndian(out, member.channelId, 4);
    appendText(out, member.rcode);
    return checked(std::move(out));
}

std::optional<Answer> Answer::read(ByteSpan datagram)
{
    Fields fields{datagram};
    const Answer answer{Kind(fields.number(1)), fields.number(4), std::uint8_t(fields.number(1))};
    if (fields.ranShort || (answer.kind != RegistrationKind && answer.kind != HeartbeatKind))
        return std::nullopt;
    return answer;
}

std::optional<Answer> Answer::readChecked(ByteSpan datagram)
{
    return isIntact(datagram, answerSize) ? read(datagram) : std::nullopt;
}

Bytes Answer::bytes() const
{
    Bytes out{kind};
    appendBigEndian(out, sequence, 4);
    out.push_back(status);
    out.resize(answerSize - 1);
    return checked(std::move(out));
}

std::optional<Message> Message::read(ByteSpan datagram)
{
    Fields fields{datagram};
    if (!isIntact(datagram, messageHeaderSize + 1) || fields.number(1) != MessageKind)
        return std::nullopt;
    const Message message{Type(fields.number(1)), fields.number(4), fields.number(4), fields.number(4),
                          fields.take(fields.number(4))};
    if (fields.ranShort || fields.rest.size() != 1)
        return std::nullopt;
    return message;
}

Bytes Message::bytes() const
{
    Bytes out{MessageKind, type};
    for (const std::uint32_t number : {sessionId, component, transaction, std::uint32_t(payload.size())})
        appendBigEndian(out, number, 4);
    media::append(out, payload);
    return checked(std::move(out));
}

Bytes heartbeat(std::uint32_t counter, bool withCheckByte)
{
    Bytes out{HeartbeatKind};
    appendBigEndian(out, counter, 4);
    return withCheckByte ? checked(std::move(out)) : out;
}

}
