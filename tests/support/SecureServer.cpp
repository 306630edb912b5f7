/*
 * Lets a test speak https with its own machine: OpenSSL makes a key and a self-signed certificate
 * in memory, and PEM text carries both into Qt's types. Trust adds that certificate to Qt's
 * default configuration, so it must be in place before a client copies that default. The server is
 * created, answers and is destroyed on its queue's thread.
 */
#include "tests/support/SecureServer.h"

#include <QSslServer>

#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace {

template <typename Write>
QByteArray pem(Write write)
{
    BIO *memory = BIO_new(BIO_s_mem());
    write(memory);
    char *text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    // The text belongs to the BIO, so it is copied before the BIO is freed.
    const QByteArray copy(text, size);
    BIO_free(memory);
    return copy;
}

}

Identity identityOf(const char *name)
{
    EVP_PKEY *key = EVP_RSA_gen(2048);
    X509 *certificate = X509_new();
    // Versions count from zero: 2 means version 3.
    X509_set_version(certificate, 2);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                               reinterpret_cast<const uchar *>(name), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    X509_set_pubkey(certificate, key);
    // Signing comes last, as the signature covers every field set above.
    X509_sign(certificate, key, EVP_sha256());
    const Identity identity{
        QSslCertificate(pem([&](BIO *out) { PEM_write_bio_X509(out, certificate); })),
        QSslKey(pem([&](BIO *out) { PEM_write_bio_PrivateKey(out, key, nullptr, nullptr, 0, nullptr, nullptr); }),
                QSsl::Rsa)};
    X509_free(certificate);
    EVP_PKEY_free(key);
    return identity;
}

// Each restores the default it found, so overlapping ones must end in reverse order.
Trust::Trust(const Identity &identity)
{
    QSslConfiguration trusting = before;
    trusting.addCaCertificate(identity.certificate);
    QSslConfiguration::setDefaultConfiguration(trusting);
}

SecureServer::SecureServer(const Identity &identity, const QByteArray &text)
{
    const QByteArray answer = "HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\nContent-Length: "
        + QByteArray::number(text.size()) + "\r\n\r\n" + text;
    port = queue.sync([&] {
        server = std::make_unique<QSslServer>();
        auto configuration = QSslConfiguration::defaultConfiguration();
        configuration.setLocalCertificate(identity.certificate);
        configuration.setPrivateKey(identity.key);
        server->setSslConfiguration(configuration);
        // Without a port given, the system picks a free one.
        server->listen(QHostAddress::LocalHost);
        QObject::connect(server.get(), &QSslServer::pendingConnectionAvailable, server.get(), [=, this] {
            QTcpSocket *socket = server->nextPendingConnection();
            // The first bytes to arrive bring the answer, even if the request is not complete.
            QObject::connect(
                socket, &QTcpSocket::readyRead, socket, [=] { socket->write(answer); }, Qt::SingleShotConnection);
        });
        return server->serverPort();
    });
}

SecureServer::~SecureServer()
{
    queue.sync([this] { server.reset(); });
}
