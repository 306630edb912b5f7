#pragma once

#include "media/bytes.h"

#include <optional>
#include <string>

/// The datagrams between a party of a call and the relay, which passes all others on to the other party. Numbers are
/// big-endian, and the last byte is the XOR of those before it.
namespace relay {

using media::Bytes;
using media::ByteSpan;

/// The first byte.
enum Kind : std::uint8_t { MessageKind = 0xF7, QuitKind = 0xFC, RegistrationKind = 0xFE, HeartbeatKind = 0xFF };

/// One party's place in one channel of a conference.
struct Member {
    std::string conferenceId;
    std::uint32_t channelId = 0;
    std::string rcode; // a secret

    /// The texts travel with a length of one byte.
    bool fitsPackets() const { return conferenceId.size() <= 255 && rcode.size() <= 255; }
};

/// A registration, or a quit.
struct Request {
    Kind kind = RegistrationKind;
    std::uint32_t sequence = 0;
    Member member;

    static std::optional<Request> read(ByteSpan datagram);
    Bytes bytes() const;
};

/// What the relay says to a registration or a heartbeat.
struct Answer {
    static constexpr std::uint8_t ok = 0, notRegistered = 1;

    Kind kind = RegistrationKind;
    std::uint32_t sequence = 0;
    std::uint8_t status = ok;

    /// A running call asks no more than that the status is there; the negotiation wants the whole packet.
    static std::optional<Answer> read(ByteSpan datagram);
    static std::optional<Answer> readChecked(ByteSpan datagram);
    Bytes bytes() const;
};

/// What the two parties' negotiations say to each other.
struct Message {
    enum Type : std::uint8_t { Ice, Select, Selected };

    Type type = Ice;
    std::uint32_t sessionId = 0;
    std::uint32_t component = 0; // not the channel's id
    std::uint32_t transaction = 0;
    ByteSpan payload = {};

    static std::optional<Message> read(ByteSpan datagram);
    Bytes bytes() const;
};

/// The voice's has a check byte, the video's has none.
Bytes heartbeat(std::uint32_t counter, bool withCheckByte);

}
