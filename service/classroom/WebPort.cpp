/*
 * Listens on the loopback address and answers HTTP requests through handlers that are found by
 * path. The reactor calls `OnInput` for a new connection, which becomes a link with a buffer of
 * its own; `read` takes whole requests off that buffer, and `answer` picks the handler. Opening
 * and destruction use the reactor of the calling thread, so both belong on the same one.
 */
#include "service/classroom/WebPort.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/TcpTransport.h"

#include <ranges>

namespace service::classroom {

namespace {

constexpr std::size_t longestHead = 256 << 10, longestBody = 32 << 20; // that of a diagnosis

std::size_t contentLength(const std::string &head)
{
    // The line break in the name keeps it from matching inside another header. Without the header
    // the body counts as empty.
    constexpr std::string_view name = "\r\ncontent-length:";
    const std::size_t at = FindLastNoCase(head, name);
    return at == head.npos ? 0 : std::strtoull(head.c_str() + at + name.size(), nullptr, 10);
}

CACEReactor &reactor() { return *CThreadManager::GetCurrentThread()->GetReactor(); }

}

WebPort::~WebPort() { reactor().RemoveHandler(*this); }

bool WebPort::open()
{
    sockaddr_in local = CNetAddress().GetSocketAddress();
    local.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socket = CIPCSap::Open(AF_INET, SOCK_STREAM);
    if (bind(GetHandle(), reinterpret_cast<sockaddr *>(&local), sizeof local) != 0
        || listen(GetHandle(), SOMAXCONN) != 0)
        return false;
    // The number is known only after the bind; until then `url` gives port 0.
    port = socket.GetLocalAddr().value_or(CNetAddress()).GetPort();
    return reactor().RegisterHandler(*this, READ_MASK) == UC_OK;
}

std::string WebPort::url(const std::string &path) const { return "http://127.0.0.1:" + std::to_string(port) + path; }

bool WebPort::OnInput()
{
    CIPCSap client(accept4(GetHandle(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (const auto peer = client.GetRemoteAddr()) {
        Link &link = links.add(new CTcpTransport(std::move(client), *peer));
        link.received = [this, &link, bytes = std::string()](CDataPackage &more) mutable {
            bytes += more.FlattenPackage();
            read(link, bytes);
        };
    }
    return true;
}

void WebPort::read(Link &link, std::string &bytes)
{
    constexpr std::string_view headEnd = "\r\n\r\n";
    // The buffer may hold several requests, or a part of one; what is left over waits in `bytes`
    // for more input.
    for (std::size_t end; (end = bytes.find(headEnd)) != bytes.npos;) {
        const std::size_t start = bytes.find(' ') + 1, length = contentLength(bytes.substr(0, end));
        // The length is checked before it is added below, so that a huge one cannot overflow the
        // sum.
        if (!(bytes.starts_with("GET ") || bytes.starts_with("POST ")) || length > longestBody)
            return link.close();
        if (bytes.size() < end + headEnd.size() + length)
            break;
        WebRequest request(bytes.substr(start, bytes.find_first_of(" \r", start) - start));
        request.body = bytes.substr(end + headEnd.size(), length);
        bytes.erase(0, end + headEnd.size() + length);
        if (const auto reply = answer(request))
            link.send(CDataPackage("HTTP/1.1 " + std::to_string(reply->status) + " Answered\r\nContent-Length: "
                                   + std::to_string(reply->body.size()) + "\r\n\r\n" + reply->body));
    }
    // Without a head end the search gives npos, which is above the limit too. A long body that is
    // still arriving behind a short head keeps its link.
    if (bytes.size() > longestHead && bytes.find(headEnd) > longestHead)
        link.close();
}

std::optional<WebAnswer> WebPort::answer(const WebRequest &request) const
{
    // In a map a longer start sorts behind the shorter one that it extends, so going backwards
    // meets "/webapi/x" before "/webapi".
    for (const auto *table : {&overrides, &handlers})
        for (const auto &[start, handler] : *table | std::views::reverse)
            if (request.path.starts_with(start))
                return handler(request);
    return WebAnswer{.status = 404};
}

}
