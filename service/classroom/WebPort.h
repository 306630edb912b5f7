#pragma once

#include "classroom/base/Reactor.h"
#include "classroom/net/IPCSap.h"
#include "service/classroom/Link.h"
#include "service/classroom/Web.h"

namespace service::classroom {

/// Answers GET and POST requests on a free port of 127.0.0.1. It is here because the service's own web server needs Qt.
class WebPort final : private IEventHandler
{
public:
    WebPort() = default;
    ~WebPort();

    [[nodiscard]] bool open();
    std::string url(const std::string &path = {}) const;

    /// By the start of the path; the longest counts, and one of `overrides` before any of `handlers`.
    std::map<std::string, WebHandler> handlers, overrides;
    Links links;

private:
    int GetHandle() const override { return socket.GetHandle(); }
    bool OnInput() override;
    void read(Link &link, std::string &bytes);
    std::optional<WebAnswer> answer(const WebRequest &request) const;

    CIPCSap socket;
    std::uint16_t port = 0;
};

}
