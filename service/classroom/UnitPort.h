/*
 * Turns each transport that the acceptor takes into a link in `links` and hands that link to the
 * callback.
 */
#pragma once

#include "classroom/net/tp/TPAcceptor.h"
#include "service/classroom/Link.h"

namespace service::classroom {

/// Takes connections that carry units, over TCP and reliable UDP.
class UnitPort
{
public:
    explicit UnitPort(std::function<void(Link &)> accepted)
        : acceptor([this, accepted](CSmartPointer<ITransport> transport) { accepted(links.add(transport)); })
    {
    }

    [[nodiscard]] bool open(const char *host) { return acceptor.Open({host, 0}) == UC_OK; }
    std::string address() const { return acceptor.GetLocalAddr().ToString(0); } ///< "127.0.0.2:40000"

    Links links;

private:
    // Declared after `links`, so it is destroyed first, while the links that its callback uses
    // still exist.
    CTPAcceptor acceptor;
};

}
