/*
 * Carries comments between the viewer and one topic of the message service over a BrokerLink.
 * Payloads arrive on the link's thread, where addMessage() turns them into lines and queues them
 * under the mutex; deliver() empties the queue on this object's thread and emits them. Sent
 * comments are remembered in own, so that their return from the service can be marked as the
 * viewer's.
 */
#include "app/live/comments/LiveChat.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Session.h"
#include "platform/base/Configuration.h"
#include "platform/base/LivingAddress.h"
#include "platform/base/Module.h"
#include "platform/base/NetworkState.h"
#include "platform/stream/Closing.h"

#include <QDateTime>
#include <QRandomGenerator>
#include <QStringDecoder>

namespace {

constexpr char separator[] = "bc75e72b5f9f61f2";
constexpr int longestLine = 200; // a longer one would fly by too fast to be read
constexpr int mostWaiting = 100;

QByteArray setting(const char *key) { return configuration::text(key).toUtf8(); }

}

LiveChat::LiveChat(const QString &uidStr, const QString &topic)
{
    static const auto make = modules::function<BrokerLink::Maker>("app_live_mosquitto", "makeBrokerLink");
    // Queued, because the link calls this on its own thread. It also lets a missing module be
    // reported after the constructor, when the owner can have connected to the signal.
    const auto changed = [this](bool connected) {
        QMetaObject::invokeMethod(this, connected ? &LiveChat::subscribed : &LiveChat::disconnected,
                                  Qt::QueuedConnection);
    };
    if (!make) {
        changed(false);
        return;
    }
    const QString host = configuration::text("liveChatHost");
    const int port = setting("liveChatPort").toInt();
    // Runs on the link's thread, where it may wait, so it copies host and port.
    const auto living = [=](std::stop_token stop) { return addresses::living(host, port, stop).toString().toUtf8(); };
    link.reset(make({.host = host.toUtf8(),
                     .port = port,
                     .living = living,
                     .authorities = setting("liveChatAuthorities"),
                     .user = setting("liveChatPublishKey"),
                     .password = setting("liveChatSubscribeKey"),
                     .clientId = uidStr.toUtf8(),
                     .topic = topic.toUtf8()},
                    {[this](QByteArrayView payload) { addMessage(payload); }, changed}));
    connect(&NetworkState::instance(), &NetworkState::pathLost, this, [this] { link->connectAnew(); });
}

// Destroying a link waits for its thread, so it is handed over instead of being destroyed here.
LiveChat::~LiveChat() { closeInBackground(std::move(link)); }

QString LiveChat::viewerId()
{
    if (session::isSignedIn())
        return settings().text(keys::uid);
    return QString::number(qint32(QDateTime::currentSecsSinceEpoch()))
        + QString::number(QRandomGenerator::global()->bounded(100000));
}

// An empty result means that the payload is not to be shown. Nick, separator and "hi" give
// "nick:hi"; a payload without a separator is all comment and gets the anonymous name. What
// follows a second separator is dropped.
QString LiveChat::displayLine(QByteArrayView payload)
{
    QStringDecoder decode(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString message = decode(payload);
    if (decode.hasError() || message.isEmpty() || message.contains(R"("cmd":"kill")"))
        return {};
    const bool isSigned = message.contains(separator);
    const QString nick = isSigned ? message.section(separator, 0, 0) : QString();
    QString line = (nick.isEmpty() ? "匿名" : nick) + ':' + (isSigned ? message.section(separator, 1, 1) : message);
    // A cut at 200 must not split a surrogate pair: if the unit at index 200 is the second half of
    // one, only 199 are kept.
    if (line.size() > longestLine)
        line = line.first(longestLine - line[longestLine].isLowSurrogate()) + "…";
    return line;
}

void LiveChat::didSendText(const QString &comment)
{
    if (!link || comment.isEmpty())
        return;
    const QByteArray payload = (settings().text(keys::nick) + separator + comment).toUtf8();
    // Built by the same function as incoming lines, since deliver() recognises the viewer's own by
    // equal text.
    own.append(displayLine(payload));
    link->publish(payload);
}

void LiveChat::addMessage(QByteArrayView payload)
{
    const QString line = displayLine(payload);
    if (line.isEmpty())
        return;
    const std::scoped_lock lock(mutex);
    // Only the first line in an empty queue posts a deliver(), which then takes all that have
    // gathered. At 100 waiting lines the oldest makes room.
    if (waiting.isEmpty())
        QMetaObject::invokeMethod(this, &LiveChat::deliver, Qt::QueuedConnection);
    else if (waiting.size() == mostWaiting)
        waiting.removeFirst();
    waiting.append(line);
}

void LiveChat::deliver()
{
    std::unique_lock lock(mutex);
    const QStringList lines = std::exchange(waiting, {});
    // Unlocked before emitting, so that slow listeners do not hold up the link's thread.
    lock.unlock();
    // removeOne() uses up one entry, so a comment sent twice is recognised twice and not a third
    // time.
    for (const QString &line : lines)
        emit received(line, own.removeOne(line));
}
