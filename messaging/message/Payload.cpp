#include "messaging/message/Payload.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/core/CPLogServer.h"
#include "messaging/message/BodyForm.h"
#include "messaging/util/DirectoryUtils.h"
#include "messaging/util/Picture.h"

#include <QJsonDocument>

namespace {

constexpr QSizeF thumbnailBound(120, 90);

/// A file without an address has no place: the folder itself would be taken for it, and deleted with the message.
void place(CPChatFile &file, const QString &folder, const QString &name)
{
    file.downloadStatus = CPAttachmentDownloadStatus::Pending;
    if (!file.uuid().isEmpty())
        file.localPath = folder + "/" + DirectoryUtils::safeName(name);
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

std::optional<CPMessageBody> fromWire(const QJsonObject &object, const QString &chatter)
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

}

QString payloadOf(const CPMessage &message, const QString &from, ICPChatCryptor &cryptor)
{
    QJsonArray bodies;
    for (const CPMessageBody &body : message.messageBodies())
        bodies.append(fieldsOf(body, BodyForm::Wire));
    QJsonObject envelope{{"from", from}, {"to", message.to()}, {"bodies", bodies}};
    if (const QJsonObject ext = message.ext(); !ext.isEmpty())
        envelope.insert("ext", ext);
    const QString json = compactJson(envelope);
    return message.requireEncryption() ? cryptor.encryptString(json, message) : json;
}

CPMessagePtr messageFromPayload(const QString &json, CPMessageType type)
{
    const QJsonObject envelope = QJsonDocument::fromJson(json.toUtf8()).object();
    const QString from = envelope["from"].toString().trimmed();
    const QString to = envelope["to"].toString().trimmed();
    if (from.isEmpty() || to.isEmpty())
        return {};

    const bool isGroup = type != CPMessageType::Chat;
    const QString chatter = (isGroup ? to : from).toLower();
    CPMessageBodies bodies;
    for (const QJsonValue &object : envelope["bodies"].toArray())
        if (const auto body = fromWire(object.toObject(), chatter))
            bodies.append(*body);

    auto message = std::make_shared<CPMessage>(
        QString(), chatter, isGroup ? CPConfigManager::shareManager().loginAccount() : to, bodies);
    message->conversationChatter = chatter;
    message->messageType = type;
    message->ext = envelope["ext"].toObject();
    if (isGroup)
        message->groupSenderName = from;
    return message;
}

std::optional<CPMessageBody> messageBodyFromBodyDict(CPMessageBodyType kind, QJsonObject object, const QString &chatter)
{
    const QString type = messageBodyTypeToString(kind);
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
    return fromWire(object, chatter.toLower());
}
