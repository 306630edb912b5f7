#include "classroom/net/http/TlsTransport.h"

#include "classroom/base/Error.h"
#include "classroom/base/Singleton.h"

#include <openssl/err.h>
#include <openssl/x509v3.h>

#include <array>
#include <cstdlib>

namespace {

// What all connections share.
class TlsContext
{
public:
    TlsContext()
    {
        SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
        // The system's folder is searched as need arises. To read its bundle would hold up the network thread, and with
        // it the voice, for a tenth of a second.
        SSL_CTX_set_default_verify_dir(context.get());
        if (std::getenv(X509_get_default_cert_file_env()))
            SSL_CTX_set_default_verify_file(context.get());
        SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    }

    SSL *NewSession() const { return SSL_new(context.get()); }

private:
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context{SSL_CTX_new(TLS_client_method()), SSL_CTX_free};
};

} // namespace

CTlsTransport::CTlsTransport(CSmartPointer<ITransport> transport, const std::string &host)
    : transport(std::move(transport)), tls(CSingletonT<TlsContext>::Instance().NewSession(), SSL_free)
{
    SSL_set_bio(tls.get(), BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    SSL_set_connect_state(tls.get());
    if (X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(tls.get()), host.c_str()) == 1)
        return;
    SSL_set1_host(tls.get(), host.c_str());
    SSL_set_tlsext_host_name(tls.get(), host.c_str());
}

void CTlsTransport::Handshake(Done told)
{
    done = std::move(told);
    transport->Open(*this);
    ContinueHandshake();
}

int CTlsTransport::Open(ITransportSink &newSink)
{
    sink = &newSink;
    return UC_OK;
}

int CTlsTransport::SendData(CDataPackage &package)
{
    if (!wire.empty()) {
        cannotSend = true;
        return UC_ERROR_INSUFFICIENT;
    }
    const std::string plain = package.FlattenPackage();
    if (!plain.empty() && SSL_write(tls.get(), plain.data(), int(plain.size())) <= 0)
        return UC_ERROR_NETWORK;
    package = {};
    const int result = Flush();
    return result == UC_ERROR_INSUFFICIENT ? UC_OK : result;
}

int CTlsTransport::Disconnect(int reason)
{
    sink = nullptr;
    done = nullptr;
    if (SSL_is_init_finished(tls.get())) {
        SSL_shutdown(tls.get());
        Flush();
    }
    return transport->Disconnect(reason);
}

void CTlsTransport::OnReceive(CDataPackage &package, ITransport &)
{
    const std::string bytes = package.FlattenPackage();
    BIO_write(SSL_get_rbio(tls.get()), bytes.data(), int(bytes.size()));
    if (done)
        ContinueHandshake();
    if (!done)
        ReadPlain();
}

void CTlsTransport::OnSend(ITransport &)
{
    if (Flush() == UC_OK && std::exchange(cannotSend, false) && sink)
        sink->OnSend(*this);
}

void CTlsTransport::OnDisconnect(int reason, ITransport &)
{
    if (const Done last = std::exchange(done, nullptr))
        last(reason);
    else if (ITransportSink *const listener = std::exchange(sink, nullptr))
        listener->OnDisconnect(reason, *this);
}

void CTlsTransport::ContinueHandshake()
{
    ERR_clear_error(); // what others left there would be taken for ours
    const int result = SSL_do_handshake(tls.get());
    const bool goesOn = result != 1 && SSL_get_error(tls.get(), result) == SSL_ERROR_WANT_READ;
    Flush();
    if (goesOn)
        return;
    if (result != 1)
        Fail("Handshake");
    else if (const Done last = std::exchange(done, nullptr))
        last(UC_OK);
}

void CTlsTransport::ReadPlain()
{
    std::string plain;
    std::array<char, 16 * 1024> record;
    int length = 0;
    ERR_clear_error();
    while ((length = SSL_read(tls.get(), record.data(), int(record.size()))) > 0)
        plain.append(record.data(), std::size_t(length));
    const int error = SSL_get_error(tls.get(), length);
    Flush(); // the peer may have asked for new keys
    if (!plain.empty() && sink) {
        CDataPackage package = CDataPackage::Wrap(plain);
        sink->OnReceive(package, *this);
    }
    if (error != SSL_ERROR_WANT_READ)
        Fail("Read");
}

int CTlsTransport::Flush()
{
    BIO *const written = SSL_get_wbio(tls.get());
    if (const std::size_t length = BIO_ctrl_pending(written)) {
        std::string bytes(length, '\0');
        BIO_read(written, bytes.data(), int(length));
        wire.DropReadBlocks();
        wire.Append(CDataPackage(bytes));
    }
    return wire.empty() ? int(UC_OK) : transport->SendData(wire);
}

// The session is over: the peer has said so, or what it sends makes no sense.
void CTlsTransport::Fail(const char *where)
{
    const long verified = SSL_get_verify_result(tls.get());
    UC_LOG(Info,
           "CTlsTransport::" << where << ", ended, certificate: " << X509_verify_cert_error_string(verified)
                             << ", reason=" << ERR_reason_error_string(ERR_get_error()) << " this=" << this);
    transport->Disconnect(UC_ERROR_NETWORK);
    OnDisconnect(UC_ERROR_NETWORK, *transport);
}
