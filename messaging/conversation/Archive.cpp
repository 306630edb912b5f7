/*
 * Turns messages and conversations into variant maps and back. For messages one list of keys in
 * visit serves both directions, so what is written under a key is read from the same one, and
 * overloads of encoded and decoded convert by the type of the field. A conversation holds the map
 * of its latest message as a nested map.
 */
#include "messaging/conversation/Archive.h"

#include "messaging/message/StoredBodies.h"

#include <QJsonDocument>

namespace {

// Shows the visitor each field of the message with its key.
void visit(auto &message, auto visitor)
{
    visitor("from", message.from);
    visitor("to", message.to);
    visitor("messageId", message.messageId);
    visitor("requireEncryption", message.requireEncryption);
    visitor("isEncryptedOnServer", message.isEncryptedOnServer);
    visitor("timestamp", message.timestamp);
    visitor("isRead", message.isRead);
    visitor("isReadAcked", message.isReadAcked);
    visitor("isDeliveredAcked", message.isDeliveredAcked);
    visitor("bodies", message.messageBodies);
    visitor("conversationChatter", message.conversationChatter);
    visitor("messageType", message.messageType);
    visitor("groupSenderName", message.groupSenderName);
    visitor("isOfflineMessage", message.isOfflineMessage);
    visitor("ext", message.ext);
    visitor("deliveryState", message.deliveryState);
    visitor("isAnonymous", message.isAnonymous);
}

QVariant encoded(const CPMessageBodies &bodies) { return storedBodies(bodies); }
QVariant encoded(const QJsonObject &ext) { return ext.toVariantMap(); }
template <typename T>
QVariant encoded(const T &value)
{
    // An enum goes in as an int, so the archive holds a plain number and not a type of this
    // application; other values keep their type.
    return std::conditional_t<std::is_enum_v<T>, int, T>(value);
}

// The second parameter is not read; its type picks the overload that suits the field.
CPMessageBodies decoded(const QVariant &value, const CPMessageBodies &) { return bodiesFromStored(value.toString()); }
QJsonObject decoded(const QVariant &value, const QJsonObject &) { return QJsonObject::fromVariantMap(value.toMap()); }
template <typename T>
T decoded(const QVariant &value, const T &)
{
    return T(value.value<std::conditional_t<std::is_enum_v<T>, int, T>>());
}

}

QVariantMap encodeWithCoder(const CPMessage &message)
{
    QVariantMap archive;
    visit(message, [&](const char *key, const auto &field) { archive.insert(key, encoded(field())); });
    return archive;
}

CPMessagePtr messageWithCoder(const QVariantMap &archive)
{
    // Missing or empty bodies pass. Other text must be a JSON array, so "[]" goes on and "{}"
    // gives null.
    if (const QByteArray bodies = archive["bodies"].toString().toUtf8();
        !bodies.isEmpty() && !QJsonDocument::fromJson(bodies).isArray())
        return nullptr;
    auto message = std::make_shared<CPMessage>(QString(), QString(), QString(), CPMessageBodies());
    // A key that the archive lacks reads as an invalid variant, so a plain field is set to its
    // type's default: false, 0 or an empty string.
    visit(*message, [&](const char *key, auto &field) { field = decoded(archive[key], field()); });
    return message;
}

QVariantMap encodeWithCoder(const CPConversation &conversation)
{
    QVariantMap archive{{"chatter", conversation.chatter()},
                        {"type", encoded(conversation.conversationType())},
                        {"enableUnreadMessagesCountEvent", conversation.enableUnreadMessagesCountEvent()},
                        {"ext", encoded(conversation.ext())},
                        {"unreadMessagesCount", conversation.unreadMessagesCount()}};
    if (const CPMessagePtr latest = conversation.latestMessage())
        archive.insert("latestMessage", encodeWithCoder(*latest));
    return archive;
}

CPConversationPtr conversationWithCoder(const QVariantMap &archive)
{
    const QVariantMap latest = archive["latestMessage"].toMap();
    // The account is not archived, so the conversation belongs to whoever is signed in now. A
    // latest message that is refused becomes null without failing the conversation, and a count of
    // -3 becomes 0.
    return std::make_shared<CPConversation>(
        archive["chatter"].toString(), CPConversationType(archive["type"].toInt()),
        CPConversationState{archive["enableUnreadMessagesCountEvent"].toBool(), decoded(archive["ext"], QJsonObject()),
                            latest.isEmpty() ? nullptr : messageWithCoder(latest),
                            std::max(archive["unreadMessagesCount"].toLongLong(), 0ll)});
}
