/*
 * Prepares Prosody's folder, runs it as a child process and counts it as started once a real login
 * succeeds. start() makes a certificate if there is none, then gathers the adapted launcher, the
 * settings and the bundled modules into one plan. The port and the probe's password are fixed in
 * the constructor and go both into settings() and into letsUsIn(), so the two must be changed
 * together. The certificate that Prosody shows is also the one that clients are told to trust.
 */
#include "service/messaging/ChatServer.h"

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"

#include <QDir>
#include <QProcess>
#include <QSslConfiguration>
#include <QSslSocket>
#include <QUuid>

namespace service {
namespace {

// In milliseconds and for each single wait; a whole login has several.
constexpr int patience = 5000;

QString domain() { return configuration::text("CHIRPA_CHAT_DOMAIN"); }

// Prosody's own launcher, told where its files lie now.
QByteArray launcher()
{
    // The first pattern leaves its Lua string open, so '/usr/lib/prosody/x' becomes
    // os.getenv('PROSODY_FILES')..'/x'. The other two replace whole strings, closing quote
    // included.
    return folders::readFile(ChildServer::unpacked("usr/bin/prosody"))
        .replace("'/usr/lib/prosody", "os.getenv('PROSODY_FILES')..'")
        .replace("'/etc/prosody'", "os.getenv('PROSODY_STATE')")
        .replace("'/var/lib/prosody'", "os.getenv('PROSODY_STATE')");
}

bool answersWith(QSslSocket &socket, const QByteArray &question, const char *expected)
{
    socket.write(question);
    QByteArray answer;
    // The answer may come in pieces, so they are collected. The text is searched before each wait,
    // and a refusal ends the loop at once instead of after the full patience.
    while (!answer.contains(expected) && !answer.contains("failure") && socket.waitForReadyRead(patience))
        answer += socket.readAll();
    return answer.contains(expected);
}

}

ChatServer::ChatServer(const QString &folder, const QString &serviceAddress, quint16 preferredPort)
    : port(ChildServer::freePort(preferredPort)), folder(QDir(folder).absolutePath()), serviceAddress(serviceAddress),
      probePassword(QUuid::createUuid().toString(QUuid::Id128))
{
}

std::optional<QString> ChatServer::start()
{
    if (!QFile::exists(certificate()) && !makeCertificate())
        return "The chat server's certificate cannot be made in " + folder + ".";
    const QString scripts = ChildServer::unpacked("usr/share/lua/5.4");
    // The program is the Lua interpreter, with Prosody's launcher as its script. The environment
    // supplies what launcher() made it ask for, and -F keeps Prosody in the foreground, as the
    // process that was started.
    ChildServer::Plan plan{
        .program = ChildServer::unpacked("usr/bin/lua5.4"),
        .arguments = {"launcher.lua", "-F"},
        .folder = folder,
        .files = {{"launcher.lua", launcher()}, {"settings.cfg.lua", settings()}},
        .environment = {{"PROSODY_FILES", ChildServer::unpacked("usr/lib/prosody")},
                        {"PROSODY_STATE", folder},
                        {"LUA_PATH", scripts + "/?.lua;" + scripts + "/?/init.lua"},
                        {"LUA_CPATH", ChildServer::libraries() + "/lua/5.4/?.so"}},
        .answers = [this] { return letsUsIn(); },
    };
    // Keyed by bare file name, so a bundled file named like one of the two above would take its
    // place.
    const QFileInfoList ours = QDir(":/service/prosody").entryInfoList();
    for (const QFileInfo &file : ours)
        plan.files[file.fileName()] = folders::readFile(file.filePath());
    return prosody.start(plan);
}

QJsonObject ChatServer::clientConfiguration() const
{
    return {{"CHIRPA_IM_ADDRESS", "127.0.0.1"}, {"CHIRPA_IM_PORT", port}, {"CHIRPA_IM_AUTHORITY", certificate()}};
}

bool ChatServer::makeCertificate() const
{
    QProcess openssl;
    openssl.setWorkingDirectory(folder);
    // If the folder cannot be made, openssl is never started and the wait below returns false. The
    // key has no passphrase, since nobody is there to type one when Prosody starts.
    if (QDir().mkpath(folder))
        openssl.start("openssl",
                      {"req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-noenc", "-days",
                       "3650", "-subj", "/CN=" + domain(), "-addext", "subjectAltName=DNS:" + domain(), "-keyout",
                       "key.pem", "-out", certificate()});
    return openssl.waitForFinished() && openssl.exitCode() == 0;
}

// What prosody.cfg.lua and the modules cannot know beforehand.
QByteArray ChatServer::settings() const
{
    const std::pair<const char *, QString> texts[] = {
        {"service_address", serviceAddress},
        {"application_key", configuration::text("messagingAppKey")},
        {"probe_password", probePassword},
    };
    QString settings = QString("c2s_ports = { %1 }\n").arg(port);
    // Long brackets take quotes and backslashes as they are; only "]==]" would end the text early.
    // Name and text go in with one call, so a "%1" in a text stays.
    for (const auto &[name, text] : texts)
        settings += QString("%1 = [==[%2]==]\n").arg(name, text);
    return settings.toUtf8();
}

// Prosody goes on running with a port that is taken or a module that is broken; only a login shows that all is well.
bool ChatServer::letsUsIn() const
{
    // Left without an end tag, because the stream stays open. It is sent twice: XMPP begins a new
    // stream once TLS is up.
    const QByteArray opening = "<stream:stream xmlns='jabber:client' xmlns:stream='http://etherx.jabber.org/streams' "
                               "version='1.0' to='"
        + domain().toUtf8() + "'>";
    QSslSocket socket;
    socket.connectToHost("127.0.0.1", port);
    if (!socket.waitForConnected(patience) || !answersWith(socket, opening, "</stream:features>")
        || !answersWith(socket, "<starttls xmlns='urn:ietf:params:xml:ns:xmpp-tls'/>", "<proceed"))
        return false;
    QSslConfiguration trusting = socket.sslConfiguration();
    // Replaces the system's authorities, so that no certificate but our own is accepted.
    trusting.setCaCertificates(QSslCertificate::fromPath(certificate()));
    socket.setSslConfiguration(trusting);
    socket.setPeerVerifyName(domain());
    socket.startClientEncryption();
    // PLAIN wants a zero byte, the name, a zero byte and the password. The length is given because
    // the text begins with a zero byte and would otherwise count as empty.
    const QByteArray proof = (QByteArray("\0probe\0", 7) + probePassword.toUtf8()).toBase64();
    return socket.waitForEncrypted(patience) && answersWith(socket, opening, "</stream:features>")
        && answersWith(socket, "<auth xmlns='urn:ietf:params:xml:ns:xmpp-sasl' mechanism='PLAIN'>" + proof + "</auth>",
                       "<success");
}

}
