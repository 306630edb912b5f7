/*
 * Keeps one room alive with two independent parts: an ffmpeg process that loops the recording into
 * the stream, and a timer that sends the room's comments to the broker in turn. The constructor
 * sets both going and the destructor ends them. The broker's connection has no thread of its own
 * and is served only on the timer's ticks, so the owning thread needs a running event loop.
 */
#include "service/live/SampleClass.h"

#include "platform/base/Configuration.h"

#include <QJsonArray>

#include <csignal>

#include <mosquitto.h>
#include <sys/prctl.h>

namespace service {

SampleClass::SampleClass(const QJsonObject &room, const Addresses &addresses) : viewers(nullptr, mosquitto_destroy)
{
    publish(addresses);
    // The library must be set up before mosquitto_new(), which is why the pointer starts out null.
    // Being static, this runs once however many classes there are.
    [[maybe_unused]] static const int initialised = mosquitto_lib_init();
    // Without an id the library makes one up, which it allows only for a clean session.
    viewers.reset(mosquitto_new(nullptr, true, nullptr));
    mosquitto_username_pw_set(viewers.get(), configuration::text("liveChatPublishKey").toUtf8(),
                              configuration::text("liveChatSubscribeKey").toUtf8());
    // Room and addresses are copied into the closure, because the constructor's arguments are gone
    // by the first tick.
    QObject::connect(&chatter, &QTimer::timeout, [=, this] { comment(room, addresses.brokerPort); });
    chatter.start(1800);
}

SampleClass::~SampleClass()
{
    // Cut off first, or our own kill would be reported as a crash.
    teacher.disconnect();
    teacher.kill();
    teacher.waitForFinished();
}

// No delay in the coder and a key frame each second: a viewer who comes in sees a picture within that second.
void SampleClass::publish(const Addresses &addresses)
{
    QObject::connect(&teacher, &QProcess::errorOccurred,
                     [this] { qWarning("The sample class is off the air: %s", qPrintable(teacher.errorString())); });
    // Runs in the child before ffmpeg does, so that ffmpeg dies even if the service ends without
    // reaching the destructor.
    teacher.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    teacher.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    // The line is split at spaces, so neither address may contain one. The key frame each second
    // comes from -r and -g being equal; change them together.
    teacher.start("ffmpeg",
                  QString("-nostdin -v fatal -re -stream_loop -1 -http_proxy none -i %1 -r 15 -c:v libx264 -threads 1 "
                          "-preset superfast -tune zerolatency -g 15 -c:a aac -b:a 48k -max_interleave_delta 100000 "
                          "-flush_packets 1 -f flv %2")
                      .arg(addresses.recording, addresses.stream)
                      .split(' '));
}

void SampleClass::comment(const QJsonObject &room, quint16 brokerPort)
{
    const QJsonArray comments = room["comments"].toArray();
    if (comments.isEmpty())
        return;
    // Before the first connection the loop fails too, so this one test covers connecting and
    // reconnecting.
    if (mosquitto_loop(viewers.get(), 0, 1) != MOSQ_ERR_SUCCESS
        && mosquitto_connect(viewers.get(), "127.0.0.1", brokerPort, 40) != MOSQ_ERR_SUCCESS)
        return; // the broker is away; the viewers have been told by its silence
    // Counted only once the broker is there, so an outage skips no comment. Three comments go 0,
    // 1, 2, 0.
    const QJsonArray next = comments[said++ % comments.size()].toArray();
    const QByteArray payload = (next[0].toString() + "bc75e72b5f9f61f2" + next[1].toString()).toUtf8();
    mosquitto_publish(viewers.get(), nullptr, room["id"].toString().toUtf8(), int(payload.size()), payload.constData(),
                      0, false);
}

}
