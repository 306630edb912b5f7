#include "messaging/core/CPHostModel.h"
#include "messaging/rest/HttpExchange.h"

#include <gtest/gtest.h>

#include <QSslCertificate>
#include <QSslKey>
#include <QSslServer>

#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace {

struct Identity {
    QSslCertificate certificate;
    QSslKey key;
};

template <typename Write>
QByteArray pem(Write write)
{
    BIO *memory = BIO_new(BIO_s_mem());
    write(memory);
    char *text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    const QByteArray copy(text, size);
    BIO_free(memory);
    return copy;
}

/// A certificate that the name gave itself.
Identity identityOf(const char *name)
{
    EVP_PKEY *key = EVP_RSA_gen(2048);
    X509 *certificate = X509_new();
    X509_set_version(certificate, 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                               reinterpret_cast<const uchar *>(name), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());
    const Identity identity{
        QSslCertificate(pem([&](BIO *out) { PEM_write_bio_X509(out, certificate); })),
        QSslKey(pem([&](BIO *out) { PEM_write_bio_PrivateKey(out, key, nullptr, nullptr, 0, nullptr, nullptr); }),
                QSsl::Rsa)};
    X509_free(certificate);
    EVP_PKEY_free(key);
    return identity;
}

}

TEST(Certificates, AreCheckedAgainstTheNameBehindAnAddress)
{
    const Identity identity = identityOf("rest.example.com");
    WorkQueue queue("server");
    std::unique_ptr<QSslServer> server;
    queue.sync([&] {
        server = std::make_unique<QSslServer>();
        auto configuration = QSslConfiguration::defaultConfiguration();
        configuration.setLocalCertificate(identity.certificate);
        configuration.setPrivateKey(identity.key);
        server->setSslConfiguration(configuration);
        server->listen(QHostAddress::LocalHost);
        QObject::connect(server.get(), &QSslServer::pendingConnectionAvailable, server.get(), [&] {
            QTcpSocket *socket = server->nextPendingConnection();
            QObject::connect(socket, &QTcpSocket::readyRead, socket, [socket] {
                socket->write("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
            });
        });
    });
    const auto ask = [&](const QString &domain) {
        const CPHostModel host{.domain = domain, .ip = "127.0.0.1:" + QString::number(server->serverPort()),
                               .protocol = "https"};
        QNetworkRequest request(QUrl(host.serverPath() + "/"));
        host.nameIn(request);
        return HttpExchange::instance().send(request, "GET").body;
    };

    const auto before = QSslConfiguration::defaultConfiguration();
    auto trusting = before;
    trusting.addCaCertificate(identity.certificate);
    QSslConfiguration::setDefaultConfiguration(trusting);
    EXPECT_EQ(ask("rest.example.com"), "hello");
    EXPECT_EQ(ask("other.example.com"), "");
    QSslConfiguration::setDefaultConfiguration(before);
    queue.sync([&] { server.reset(); });
}
