#pragma once

#include <sys/socket.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// An IPv4 or IPv6 address and the port to connect to.
struct SocketAddress {
    sockaddr_storage storage = {};
    socklen_t length = 0;

    [[nodiscard]] const sockaddr *get() const { return reinterpret_cast<const sockaddr *>(&storage); }
    void SetPort(std::uint16_t port);
};

/// Finds the addresses of hosts while the threads of the engine go on, and remembers them for a moment, or longer while
/// the system finds none. Neither another name nor the end of the engine waits for a slow one. Use
/// CSingletonT<CDnsManager>::Instance().
class CDnsManager
{
public:
    using Addresses = std::vector<SocketAddress>;
    /// UC_OK and at least one address, or UC_ERROR_RESOLVE_FAILED and none.
    using Answer = std::function<void(int result, const Addresses &addresses)>;
    struct Question;
    using Request = std::shared_ptr<Question>;

    CDnsManager();

    /// Answers later on the calling thread, which is one of the engine's, and once more when the system is so slow that
    /// old addresses come first. Dropping the request withdraws it.
    [[nodiscard]] Request AsyncResolve(const std::string &host, Answer answer);

    /// For tests: asks this in place of the system. It is called on threads of its own.
    void SetLookup(std::function<Addresses(const std::string &host)> lookup);

private:
    struct State;

    /// Shared with the lookups that are still running when the manager goes.
    const std::shared_ptr<State> state;
};
