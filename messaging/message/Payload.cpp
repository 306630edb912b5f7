#include "messaging/message/Payload.h"

#include "messaging/base/CPLogServer.h"
#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/BodyForm.h"
#include "messaging/message/Picture.h"

#include <QJsonDocument>

namespace {

constexpr QSizeF thumbnailBound(120, 90);

// A file without an address has no place: the folder itself would be taken for it, and deleted with the message.
// The name is the sender's word, so something goes before it that no other message has.
void place(CPChatFile &file, const QString &folder, const QString &name)
{
    file.attachmentDownloadStatus = CPAttachmentDownloadStatus::Pending;
    if (!file.uuid().isEmpty())
        file.localPath = folder + "/" + DirectoryUtils::safeName(DirectoryUtils::generateTrimmedUUID() + "_" + name);
}

void placeThumbnail(CPChatImage &thumbnail, const CPChatFile &file, const QString &folder, const QString &fileName)
{
    // Without a thumbnail of its own the server makes one from the file.
    if (thumbnail.remotePath.isEmpty())
        thumbnail.remotePath = file.remotePath;
    if (thumbnail.secretKey.isEmpty())
        thumbnail.secretKey = file.secretKey;
    const QString name = thumbnail.uuid();
    place(thumbnail, folder, name == fileName ? "thumb_" + name : name);
}

std::optional<CPMessageBody> createMessageBodyFromBodyDict(const QJsonObject &object, const ConversationId &chatter)
{
    const auto kind = messageBodyTypeFromString(object["type"].toString());
    if (!kind)
        return {};
    CPMessageBody body = bodyFromFields(object, *kind, BodyForm::Wire);
    if (CPChatFile *file = fileOf(body)) {
        const bool isVideo = kind == CPMessageBodyType::Video;
        const QString name = isVideo ? file->uuid() + ".mp4" : file->uuid();
        const QString folder = DirectoryUtils::chatDirForChatter(chatter);
        place(*file, folder, name);
        if (CPChatImage *thumbnail = thumbnailOf(body))
            placeThumbnail(*thumbnail, *file, folder, name);
    }
    if (auto *image = std::get_if<CPImageMessageBody>(&body)) {
        image->thumbnailImage.displayName = image->displayName;
        image->thumbnailImage.size = picture::fitted(image->size, thumbnailBound);
    }
    return body;
}

template <typename Body>
std::optional<Body> bodyFromDict(QJsonObject object, const QString &chatter)
{
    const QString type = messageBodyTypeToString(messageBodyType(Body()));
    const char *invalid = chatter.isEmpty()                                  ? "chatter"
        : object.contains("type") && object.value("type").toString() != type ? "body type"
        : object.value("url").toString().isEmpty()                           ? "url"
                                                                             : nullptr;
    if (invalid) {
        qCCritical(chirpa, "invalid %s", invalid);
        return {};
    }
    object.insert("type", type);
    if (!object.value("size").isObject() && object.contains("width") && object.contains("height"))
        object.insert("size", QJsonObject{{"width", object.value("width")}, {"height", object.value("height")}});
    return std::get<Body>(*createMessageBodyFromBodyDict(object, chatter.toLower()));
}

QJsonObject envelopeOf(const WireMessage &wire, ICPChatCryptor &cryptor)
{
    const QString json = wire.isEncrypted
        ? cryptor.decryptString(wire.payload, CPMessage(wire.id, wire.from, wire.to, {}))
        : wire.payload;
    return QJsonDocument::fromJson(json.toUtf8()).object();
}

}

QString messageToRawString(const CPMessage &message, const QString &sender)
{
    QJsonArray bodies;
    for (const CPMessageBody &body : message.messageBodies())
        bodies.append(fieldsOf(body, BodyForm::Wire));
    QJsonObject envelope{{"from", sender}, {"to", message.to()}, {"bodies", bodies}};
    if (const QJsonObject ext = message.ext(); !ext.isEmpty())
        envelope.insert("ext", ext);
    return compactJson(envelope);
}

std::optional<WireMessage> serializeChat(const CPMessage &message, const QString &sender, ICPChatCryptor &cryptor)
{
    WireMessage wire{.id = message.messageId(),
                     .from = message.from(),
                     .to = message.to(),
                     .type = message.messageType(),
                     .timestamp = message.timestamp(),
                     .payload = messageToRawString(message, sender),
                     .isEncrypted = message.requireEncryption(),
                     .isAnonymous = message.isAnonymous()};
    if (wire.isEncrypted)
        wire.payload = cryptor.encryptString(wire.payload, message);
    return wire.payload.isEmpty() ? std::nullopt : std::optional(wire);
}

CPMessagePtr deserializeChat(const WireMessage &wire, ICPChatCryptor &cryptor)
{
    const QJsonObject envelope = envelopeOf(wire, cryptor);
    const QString writer = safeStringValueForKey(envelope, "from").trimmed();
    const QString addressee = safeStringValueForKey(envelope, "to").trimmed();
    if (wire.from.isEmpty() || writer.isEmpty() || addressee.isEmpty())
        return {};

    // What the account wrote on another device belongs to the conversation with whom it wrote to.
    const QString account = CPConfigManager::shareManager().loginAccount();
    const bool isOwn = wire.type == CPMessageType::Chat && wire.from.toLower() == account;
    const QString chatter = (isOwn ? addressee : wire.from).toLower();

    const auto message = std::make_shared<CPMessage>(wire.id, wire.from, isOwn ? chatter : account, CPMessageBodies());
    message->conversationChatter = chatter;
    message->messageType = wire.type;
    message->timestamp = wire.timestamp;
    message->isEncryptedOnServer = wire.isEncrypted;
    message->ext = envelope["ext"].toObject();
    message->isAnonymous = wire.isAnonymous;
    message->isOfflineMessage = wire.isOffline;
    if (message->isGroup())
        message->groupSenderName = wire.nickname.isEmpty() ? writer : wire.nickname;
    message->isRead = isOwn || (message->isGroup() && message->groupSenderName() == account);
    for (const QJsonValue &object : envelope["bodies"].toArray())
        if (const auto body = createMessageBodyFromBodyDict(object.toObject(), message->conversationId()))
            message->addMessageBody(*body);
    return message;
}

std::optional<CPImageMessageBody> imageMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter)
{
    return bodyFromDict<CPImageMessageBody>(object, chatter);
}

std::optional<CPVideoMessageBody> videoMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter)
{
    return bodyFromDict<CPVideoMessageBody>(object, chatter);
}

std::optional<CPVoiceMessageBody> voiceMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter)
{
    return bodyFromDict<CPVoiceMessageBody>(object, chatter);
}

std::optional<CPFileMessageBody> fileMessageBodyFromBodyDict(const QJsonObject &object, const QString &chatter)
{
    return bodyFromDict<CPFileMessageBody>(object, chatter);
}
