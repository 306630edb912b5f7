#include "tests/support/ScriptedPeer.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/xmpp/StanzaReader.h"
#include "messaging/xmpp/XMPPZIPCompressor.h"
#include "platform/base/Folders.h"
#include "tests/support/SecureServer.h"
#include "tests/support/setDead.h"

#include <QSslSocket>
#include <QTcpServer>
#include <QTemporaryDir>

class ScriptedPeer::Server : public QTcpServer
{
public:
    Server()
    {
        EXPECT_TRUE(place.bind(QHostAddress::LocalHost, 0, QAbstractSocket::ReuseAddressHint));
        port = place.localPort();
        EXPECT_TRUE(listen(QHostAddress::LocalHost, port));
        follow({});
    }

    void follow(const Script &next)
    {
        if (!identities.contains(next.name))
            identities[next.name] = identityOf(next.name);
        QByteArray authorities;
        for (const Identity &identity : std::as_const(identities))
            authorities += identity.certificate.toPem();
        EXPECT_TRUE(folders::writeFile(authorityFile, authorities));
        script = next;
    }

    void say(const QByteArray &xml)
    {
        if (now && !xml.isEmpty())
            now->socket.write(now->compressor ? *now->compressor->zip(xml) : xml);
    }

    struct Connection {
        QSslSocket socket;
        StanzaReader reader;
        std::optional<XMPPZIPCompressor> compressor;
        QByteArray user;
        bool isBound = false;
    };

    // Keeps the port for this peer while it refuses.
    QTcpSocket place;
    const QTemporaryDir folder;
    const QString authorityFile = folder.filePath("authorities.pem");
    quint16 port = 0;
    std::function<QByteArray(const XMPPElement &)> answer;
    std::unique_ptr<Connection> now, hanging;
    int connections = 0;
    QByteArray heard;
    QList<XMPPElement> stanzas;

private:
    void incomingConnection(qintptr descriptor) override
    {
        ++connections;
        now = std::make_unique<Connection>();
        now->socket.setSocketDescriptor(descriptor);
        now->socket.setSocketOption(QAbstractSocket::LowDelayOption, 1);
        if (!script.isSilent)
            connect(&now->socket, &QSslSocket::readyRead, this, [this] { read(); });
    }

    void read()
    {
        const QByteArray block = now->socket.readAll();
        const QByteArray bytes = now->compressor ? now->compressor->unzip(block).value_or("?") : block;
        heard += bytes;
        now->reader.add(bytes);
        for (;;) {
            const auto event = now->reader.next();
            if (event.kind == StanzaReader::Event::Opened)
                open();
            else if (event.kind != StanzaReader::Event::Stanza)
                return;
            else if (now->isBound)
                record(event.element);
            else
                negotiate(event.element);
        }
    }

    void open()
    {
        QByteArray features;
        if (!now->user.isEmpty())
            features = "<bind xmlns='urn:ietf:params:xml:ns:xmpp-bind'/>";
        else
            features = "<mechanisms xmlns='urn:ietf:params:xml:ns:xmpp-sasl'><mechanism>" + script.mechanism
                + "</mechanism></mechanisms>";
        if (script.offersTls && !now->socket.isEncrypted())
            features += "<starttls xmlns='urn:ietf:params:xml:ns:xmpp-tls'/>";
        if (!script.compression.isEmpty() && !now->compressor && now->user.isEmpty())
            features += "<compression xmlns='http://jabber.org/features/compress'><method>lzw</method></compression>";
        say("<?xml version='1.0'?><stream:stream xmlns='jabber:client' version='1.0' "
            "xmlns:stream='http://etherx.jabber.org/streams'><stream:features>"
            + features + "</stream:features>");
    }

    void negotiate(const XMPPElement &request)
    {
        if (request.is("starttls")) {
            say("<proceed xmlns='urn:ietf:params:xml:ns:xmpp-tls'/>");
            now->socket.flush();
            now->reader = {};
            now->socket.setLocalCertificate(identities[script.name].certificate);
            now->socket.setPrivateKey(identities[script.name].key);
            now->socket.startServerEncryption();
        } else if (request.is("compress")) {
            say("<" + script.compression + " xmlns='http://jabber.org/protocol/compress'/>");
            if (script.compression == "compressed") {
                now->reader = {};
                now->compressor.emplace();
            }
        } else if (request.is("auth") && !script.refusal.isEmpty()) {
            say("<failure xmlns='urn:ietf:params:xml:ns:xmpp-sasl'><" + script.refusal + "/></failure>");
        } else if (request.is("auth")) {
            now->user = QByteArray::fromBase64(request.text.toUtf8()).split('\0').value(1);
            now->reader = {};
            say("<success xmlns='urn:ietf:params:xml:ns:xmpp-sasl'/>");
        } else if (request.has("bind")) {
            now->isBound = true;
            say("<iq type='result' id='" + request.id().toUtf8()
                + "'><bind xmlns='urn:ietf:params:xml:ns:xmpp-bind'><jid>" + now->user + "@localhost/"
                + request.child("bind").child("resource").text.toUtf8() + "</jid></bind></iq>");
        }
    }

    void record(const XMPPElement &stanza)
    {
        stanzas.append(stanza);
        if (answer)
            say(answer(stanza));
    }

    Script script;
    QHash<QByteArray, Identity> identities;
};

ScriptedPeer::ScriptedPeer()
{
    queue.sync([this] { server = std::make_unique<Server>(); });
}

ScriptedPeer::~ScriptedPeer()
{
    queue.sync([this] { server.reset(); });
}

void ScriptedPeer::follow(const Script &script)
{
    queue.sync([&] { server->follow(script); });
}

void ScriptedPeer::answerWith(std::function<QByteArray(const XMPPElement &)> answer)
{
    queue.sync([&] { server->answer = answer; });
}

quint16 ScriptedPeer::port() const { return server->port; }

void ScriptedPeer::configure() const
{
    CPConfigManager::shareManager().sdkConfig.change([this](CPSDKConfigModel &config) {
        config.enableIPAccess = false;
        config.imAddress = "127.0.0.1";
        config.imPort = port();
        config.imAuthority = server->authorityFile;
    });
}

void ScriptedPeer::say(const QByteArray &xml)
{
    queue.sync([&] { server->say(xml); });
}

void ScriptedPeer::sayRaw(const QByteArray &bytes)
{
    queue.sync([&] { server->now->socket.write(bytes); });
}

void ScriptedPeer::cut()
{
    queue.sync([this] {
        if (server->now)
            server->now->socket.abort();
        server->now.reset();
    });
}

void ScriptedPeer::hang()
{
    queue.sync([this] {
        setDead(int(server->now->socket.socketDescriptor()), true);
        server->hanging = std::move(server->now);
    });
}

void ScriptedPeer::refuse(bool isRefusing)
{
    queue.sync([&] {
        server->close();
        EXPECT_TRUE(isRefusing || server->listen(QHostAddress::LocalHost, server->port));
    });
}

XMPPElement ScriptedPeer::next(const QString &name)
{
    if (!waitFor([&] { return stanzas(name).size() > taken[name]; }))
        return {};
    return stanzas(name).at(taken[name]++);
}

QList<XMPPElement> ScriptedPeer::stanzas(const QString &name) const
{
    QList<XMPPElement> all = queue.sync([this] { return server->stanzas; });
    all.removeIf([&](const XMPPElement &stanza) { return !stanza.is(name); });
    return all;
}

QByteArray ScriptedPeer::heard() const
{
    return queue.sync([this] { return server->heard; });
}

int ScriptedPeer::connections() const
{
    return queue.sync([this] { return server->connections; });
}

bool runClockUntil(const std::function<bool()> &condition, Clock::Duration step)
{
    return waitFor([&] {
        if (condition())
            return true;
        Clock::advance(step);
        return false;
    });
}
