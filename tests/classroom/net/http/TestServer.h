#pragma once

#include <openssl/ssl.h>

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

/// One accepted connection, seen from the server.
class TestConnection
{
public:
    explicit TestConnection(int socket) : socket(socket) {}
    ~TestConnection();

    void startTls();
    std::string read(); // what arrives next; empty at the end
    std::string readRequest();
    void write(std::string_view bytes);
    /// Carries bytes between this connection and a server on this host until one of them ends.
    void relay(std::uint16_t port);
    void end();
    void interrupt(); // from another thread

private:
    int socket;
    std::unique_ptr<SSL, decltype(&SSL_free)> tls{nullptr, SSL_free};
    std::string ahead;
};

/// A server on a free port of this host that talks as the test says, each connection on a thread of its own.
class TestServer
{
public:
    using Talk = std::function<void(TestConnection &)>;
    explicit TestServer(Talk talk, bool secure = false);
    /// Answers the first request with the first text, the second with the second, and so on; the last one repeats.
    /// A connection ends behind an answer with "Connection: close", and without any for an empty text.
    explicit TestServer(std::vector<std::string> answers, bool secure = false);
    ~TestServer();

    std::string url(const std::string &path = "/") const;
    std::vector<std::string> requests() const;
    int connections() const { return used; }
    std::uint16_t port() const;

private:
    void answer(TestConnection &connection, const std::vector<std::string> &answers);
    void accept();

    const int listener;
    const bool secure;
    const Talk talk;
    mutable std::mutex mutex;
    std::vector<std::string> received;
    std::atomic<int> used = 0;
    std::list<TestConnection> opened;
    std::vector<std::jthread> talkers;
    std::jthread acceptor;
};

/// An answer of status 200 with this body.
std::string ok(const std::string &body, const std::string &headers = "");
/// A port where nobody listens.
std::uint16_t deadPort();
