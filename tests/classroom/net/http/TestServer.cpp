#include "TestServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace {

sockaddr_in loopback(std::uint16_t port)
{
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

int bindFreePort()
{
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = loopback(0);
    if (::bind(socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
        throw std::runtime_error("No free port");
    return socket;
}

int listenOnFreePort()
{
    const int socket = bindFreePort();
    if (::listen(socket, 64) != 0)
        throw std::runtime_error("Cannot listen");
    return socket;
}

std::uint16_t portOf(int socket)
{
    sockaddr_in address = {};
    socklen_t length = sizeof address;
    ::getsockname(socket, reinterpret_cast<sockaddr *>(&address), &length);
    return ntohs(address.sin_port);
}

// A key and a certificate for 127.0.0.1 that last as long as the process, which is told to trust them.
SSL_CTX *serverContext()
{
    static SSL_CTX *context = [] {
        EVP_PKEY *key = EVP_EC_gen("P-256");
        X509 *certificate = X509_new();
        X509_set_version(certificate, X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 24 * 3600);
        X509_NAME *name = X509_get_subject_name(certificate);
        const auto *commonName = reinterpret_cast<const unsigned char *>("test");
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, commonName, -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_set_pubkey(certificate, key);
        X509_EXTENSION *names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        X509_add_ext(certificate, names, -1);
        X509_sign(certificate, key, EVP_sha256());

        std::string path = "/tmp/TestServer.XXXXXX";
        FILE *file = ::fdopen(::mkstemp(path.data()), "w");
        PEM_write_X509(file, certificate);
        std::fclose(file);
        ::setenv("SSL_CERT_FILE", path.c_str(), 1);
        static const std::string certificatePath = path;
        std::atexit([] { ::unlink(certificatePath.c_str()); });

        SSL_CTX *created = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(created, certificate);
        SSL_CTX_use_PrivateKey(created, key);
        X509_EXTENSION_free(names);
        X509_free(certificate);
        EVP_PKEY_free(key);
        return created;
    }();
    return context;
}

} // namespace

TestConnection::~TestConnection() { ::close(socket); }

void TestConnection::startTls()
{
    tls.reset(SSL_new(serverContext()));
    SSL_set_fd(tls.get(), socket);
    SSL_accept(tls.get());
}

void TestConnection::end()
{
    if (tls)
        SSL_shutdown(tls.get());
    interrupt();
}

std::string TestConnection::read()
{
    if (!ahead.empty())
        return std::exchange(ahead, {});
    std::string bytes(64 * 1024, '\0');
    const auto length =
        tls ? SSL_read(tls.get(), bytes.data(), int(bytes.size())) : ::recv(socket, bytes.data(), bytes.size(), 0);
    bytes.resize(std::size_t(std::max<ssize_t>(length, 0)));
    return bytes;
}

std::string TestConnection::readRequest()
{
    std::string request;
    const auto need = [&request] {
        const std::size_t end = request.find("\r\n\r\n");
        const std::size_t length = request.find("Content-Length: ");
        const std::size_t body = length < end ? std::stoul(request.substr(length + 16)) : 0;
        return end == std::string::npos ? end : end + 4 + body;
    };
    while (request.size() < need()) {
        const std::string bytes = read();
        if (bytes.empty())
            return {};
        request += bytes;
    }
    ahead = request.substr(need());
    request.resize(need());
    return request;
}

void TestConnection::write(std::string_view bytes)
{
    while (!bytes.empty()) {
        const auto length = tls ? SSL_write(tls.get(), bytes.data(), int(bytes.size()))
                                : ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (length <= 0)
            return;
        bytes.remove_prefix(std::size_t(length));
    }
}

void TestConnection::relay(std::uint16_t port)
{
    const int server = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = loopback(port);
    if (::connect(server, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0) {
        TestConnection other(server);
        pollfd both[] = {{socket, POLLIN, 0}, {server, POLLIN, 0}};
        for (bool open = true; open && ::poll(both, 2, -1) > 0;) {
            if (both[0].revents) {
                const std::string bytes = read();
                open = !bytes.empty();
                other.write(bytes);
            }
            if (open && both[1].revents) {
                const std::string bytes = other.read();
                open = !bytes.empty();
                write(bytes);
            }
        }
        return;
    }
    ::close(server);
}

void TestConnection::interrupt() { ::shutdown(socket, SHUT_RDWR); }

TestServer::TestServer(Talk talk, bool secure) : listener(listenOnFreePort()), secure(secure), talk(std::move(talk))
{
    if (secure)
        serverContext();
    acceptor = std::jthread([this] { accept(); });
}

TestServer::TestServer(std::vector<std::string> answers, bool secure)
    : TestServer([this, answers](TestConnection &connection) { answer(connection, answers); }, secure)
{
}

TestServer::~TestServer()
{
    ::shutdown(listener, SHUT_RDWR);
    acceptor.join();
    for (TestConnection &connection : opened)
        connection.interrupt();
    talkers.clear();
    ::close(listener);
}

void TestServer::accept()
{
    for (int socket; (socket = ::accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        TestConnection &connection = opened.emplace_back(socket);
        talkers.emplace_back([this, &connection, socket] {
            char first; // a connect that was begun twice ends without a word
            if (::recv(socket, &first, 1, MSG_PEEK) <= 0)
                return;
            ++used;
            sigset_t pipe; // OpenSSL writes without asking whether the client is still there
            sigemptyset(&pipe);
            sigaddset(&pipe, SIGPIPE);
            pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
            if (secure)
                connection.startTls();
            talk(connection);
            connection.end();
        });
    }
}

void TestServer::answer(TestConnection &connection, const std::vector<std::string> &answers)
{
    for (std::string request; !(request = connection.readRequest()).empty();) {
        std::unique_lock lock(mutex);
        const std::string &answer = answers[std::min(received.size(), answers.size() - 1)];
        received.push_back(request);
        lock.unlock();
        connection.write(answer);
        if (answer.empty() || answer.find("Connection: close") != std::string::npos)
            return;
    }
}

std::uint16_t TestServer::port() const { return portOf(listener); }

std::string TestServer::url(const std::string &path) const
{
    return (secure ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port()) + path;
}

std::vector<std::string> TestServer::requests() const
{
    const std::lock_guard lock(mutex);
    return received;
}

std::string ok(const std::string &body, const std::string &headers)
{
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body;
}

std::uint16_t deadPort()
{
    static const int socket = bindFreePort(); // kept, or another process might listen there
    return portOf(socket);
}
