#include "service/classroom/WebPort.h"

#include "classroom/net/TcpTransport.h"

#include <ranges>

namespace service::classroom {

namespace {

constexpr std::size_t longestHead = 256 << 10;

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
            read(link, bytes += more.FlattenPackage());
        };
    }
    return true;
}

void WebPort::read(Link &link, std::string &bytes)
{
    constexpr std::string_view method = "GET ", headEnd = "\r\n\r\n";
    for (std::size_t end; (end = bytes.find(headEnd)) != bytes.npos; bytes.erase(0, end + headEnd.size())) {
        if (!bytes.starts_with(method))
            return link.close();
        const std::size_t length = bytes.find_first_of(" \r", method.size()) - method.size();
        if (const auto reply = answer(WebRequest(bytes.substr(method.size(), length))))
            link.send(CDataPackage("HTTP/1.1 " + std::to_string(reply->status) + " Answered\r\nContent-Length: "
                                   + std::to_string(reply->body.size()) + "\r\n\r\n" + reply->body));
    }
    if (bytes.size() > longestHead)
        link.close();
}

std::optional<WebAnswer> WebPort::answer(const WebRequest &request) const
{
    for (const auto *table : {&overrides, &handlers})
        for (const auto &[start, handler] : *table | std::views::reverse)
            if (request.path.starts_with(start))
                return handler(request);
    return WebAnswer{.status = 404};
}

}
