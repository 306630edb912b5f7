#pragma once

#include "classroom/net/http/HttpChunkedDataDecoder.h"
#include "classroom/net/http/HttpHeaderMgr.h"

#include <cstdint>
#include <string>
#include <string_view>

/// Makes an answer's head and body of the bytes as they arrive.
class CHttpParser
{
public:
    /// Whether an answer has a body depends on the request too: there is none to a HEAD, and when a CONNECT is granted
    /// the tunnel begins at once.
    enum class Bodies { Usual, None, OfRefusals };
    explicit CHttpParser(Bodies bodies = Bodies::Usual) : bodies(bodies) {}

    /// Takes the bytes of this answer off `bytes`; what is left lies behind its end. False for what is no HTTP,
    /// and for too much content that nobody takes.
    [[nodiscard]] bool Parse(std::string_view &bytes);
    /// The connection has ended. True when that ends the body as it should.
    [[nodiscard]] bool ParseEnd();

    const CHttpResponseHeaderMgr &GetHead() const { return head; }
    bool HasHead() const { return state != State::Head; }
    bool IsFinished() const { return state == State::Finished; }
    /// No length tells where the body ends, only the connection does.
    bool RunsUntilClose() const;
    /// What has arrived of the body since the last call.
    [[nodiscard]] std::string TakeContent();

private:
    enum class State { Head, Body, Finished };

    bool ParseHead(std::string_view &bytes);
    bool ParseBody(std::string_view &bytes);
    bool EndHead();

    CHttpResponseHeaderMgr head;
    CHttpResponseHeaderMgr::Body body;
    CHttpChunkedDataDecoder decoder;
    State state = State::Head;
    std::string line;
    std::size_t headSize = 0;
    std::string content;
    std::uint64_t contentRead = 0;
    Bodies bodies;
};
