/*
 * Runs nginx and mosquitto as child processes on ports of this machine that are chosen once, in
 * the constructor. start() writes both servers' settings from those ports, launches whichever is
 * down and hands over a probe that tells whether it answers. The addresses given to clients come
 * from the same port members, so they stay right when a server is started again. nginx reports its
 * plays and publishes to the service address, which is written into its settings.
 */
#include "service/live/LiveServers.h"

#include "platform/base/Configuration.h"

#include <QCryptographicHash>
#include <QDir>
#include <QTcpSocket>
#include <QUuid>

namespace service {
namespace {

// Whether the server at the port says anything to a greeting.
std::function<bool()> answersTo(quint16 port, const QByteArray &greeting)
{
    // Captured by value, since the closure is called after this function has returned. A port that
    // merely accepts is not enough: a byte has to come back. The connection and the reply may each
    // take five seconds, and the calling thread is blocked meanwhile.
    return [=] {
        QTcpSocket socket;
        socket.connectToHost("127.0.0.1", port);
        return socket.waitForConnected(5000) && socket.write(greeting) > 0 && socket.waitForReadyRead(5000);
    };
}

QByteArray passwordFile()
{
    // Twelve of the sixteen bytes, which Base64 turns into sixteen characters without padding.
    const QByteArray salt = QUuid::createUuid().toRfc4122().left(12);
    // The password comes first and then the raw bytes of the salt, not their Base64 text;
    // mosquitto hashes in the same order when it checks a login.
    const QByteArray digest = QCryptographicHash::hash(configuration::text("liveChatSubscribeKey").toUtf8() + salt,
                                                       QCryptographicHash::Sha512);
    // The publish key serves as the user name and the subscribe key as its password. SampleClass
    // signs in with the same pair.
    return configuration::text("liveChatPublishKey").toUtf8() + ":$6$" + salt.toBase64() + '$' + digest.toBase64()
        + '\n';
}

}

LiveServers::LiveServers(const QString &folder, const QString &serviceAddress, bool prefersUsualPorts)
    : rtmpPort(ChildServer::freePort(prefersUsualPorts ? 1935 : 0)), hlsPort(ChildServer::freePort()),
      brokerPort(ChildServer::freePort(prefersUsualPorts ? 1883 : 0)), folder(QDir(folder).absolutePath()),
      serviceAddress(serviceAddress)
{
}

std::optional<QString> LiveServers::start()
{
    std::optional<QString> failure;
    // A server that runs is left alone, so calling this again revives only what has stopped.
    if (!nginx.isRunning())
        failure = nginx.start({.program = ChildServer::unpacked("usr/sbin/nginx"),
                               .arguments = {"-p", folder + "/nginx", "-c", "nginx.conf", "-e", "stderr"},
                               .folder = folder + "/nginx",
                               .files = {{"nginx.conf", nginxSettings()}},
                               .answers = answersTo(rtmpPort, '\3' + QByteArray(1536, 0))});
    // Empty when nginx is well and mosquitto already runs. After a failure of nginx, mosquitto is
    // not tried.
    if (failure || mosquitto.isRunning())
        return failure;
    return mosquitto.start({.program = ChildServer::unpacked("usr/sbin/mosquitto"),
                            .arguments = {"-c", "mosquitto.conf"},
                            .folder = folder + "/mosquitto",
                            .files = {{"mosquitto.conf", mosquittoSettings()}, {"passwords", passwordFile()}},
                            .answers = answersTo(brokerPort, QByteArray::fromHex("100c00044d5154540402000a0000"))});
}

QJsonObject LiveServers::clientConfiguration() const
{
    const QString room = rtmpAddress() + configuration::text("livePublishUrl").section('/', -1);
    return {
        {"liveChatHost", "127.0.0.1"}, {"liveChatPort", brokerPort}, {"livePublishUrl", room}, {"livePlayUrl", room}};
}

QString LiveServers::rtmpAddress() const { return QString("rtmp://127.0.0.1:%1/lssplay/").arg(rtmpPort); }

QString LiveServers::hlsAddress() const { return QString("http://127.0.0.1:%1/hlsplay/").arg(hlsPort); }

// A viewer may come before the stream, which only then is put on the air; publish_notify tells viewers of its end.
QByteArray LiveServers::nginxSettings() const
{
    // With neither daemon nor master, nginx stays the one process that was started, so stopping
    // that process stops it all. Relative paths count from the folder given with -p; hls_path and
    // the root of /hlsplay/ must therefore name the same folder. All four values go in with one
    // call of arg(), so a percent sign inside a path is not taken for another placeholder.
    return QString(R"(load_module "%1";
daemon off;
master_process off;
user root;
pid nginx.pid;
error_log stderr;
events {}
rtmp {
    access_log off;
    server {
        listen 127.0.0.1:%2;
        application lssplay {
            live on;
            wait_key on;
            idle_streams on;
            publish_notify on;
            hls on;
            hls_path hlsplay;
            hls_fragment 1s;
            hls_playlist_length 6s;
            on_play %4/live/events;
            on_play_done %4/live/events;
            on_publish %4/live/events;
            on_publish_done %4/live/events;
        }
    }
}
http {
    access_log off;
    client_body_temp_path temporary;
    proxy_temp_path temporary;
    fastcgi_temp_path temporary;
    uwsgi_temp_path temporary;
    scgi_temp_path temporary;
    types { application/vnd.apple.mpegurl m3u8; video/mp2t ts; }
    server {
        listen 127.0.0.1:%3;
        location /hlsplay/ { root .; add_header Cache-Control no-cache; }
        location / { return 404; }
    }
}
)")
        .arg(ChildServer::unpacked("usr/lib/nginx/modules/ngx_rtmp_module.so"), QString::number(rtmpPort),
             QString::number(hlsPort), serviceAddress)
        .toUtf8();
}

// Started by root it would become another user, who cannot read this folder; for anybody else the line does nothing.
// Its lines about connections would quote the clients' keys.
QByteArray LiveServers::mosquittoSettings() const
{
    // The name "passwords" is relative and must match the file that start() lays beside these
    // settings.
    return "user root\npassword_file passwords\nconnection_messages false\nset_tcp_nodelay true\nlistener "
        + QByteArray::number(brokerPort) + " 127.0.0.1\n";
}

}
