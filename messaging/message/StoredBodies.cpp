#include "messaging/message/StoredBodies.h"

#include "messaging/base/TextUtils.h"
#include "messaging/config/DirectoryUtils.h"
#include "messaging/message/BodyForm.h"

#include <QJsonDocument>

namespace {

// QJsonObject sorts its keys; the kind has to come first all the same.
QByteArray createBodyDictFromMessageBody(const CPMessageBody &body)
{
    const QByteArray kind = "\"messageBodyType\":" + QByteArray::number(int(messageBodyType(body)));
    const QJsonObject fields = fieldsOf(body, BodyForm::Stored);
    if (fields.isEmpty())
        return "{" + kind + "}";
    return QJsonDocument(fields).toJson(QJsonDocument::Compact).replace(0, 1, "{" + kind + ",");
}

}

QString storedBodies(const CPMessageBodies &bodies)
{
    if (bodies.isEmpty())
        return "";
    QByteArrayList objects;
    for (const CPMessageBody &body : bodies)
        objects.append(createBodyDictFromMessageBody(body));
    return QString::fromUtf8("[" + objects.join(',') + "]");
}

CPMessageBodies createMessageBodysFromDicts(const QJsonArray &objects)
{
    CPMessageBodies bodies;
    for (const QJsonValue &object : objects) {
        const qint64 kind = safeIntegerValueForKey(object, "messageBodyType");
        if (kind < int(CPMessageBodyType::Text) || kind > int(CPMessageBodyType::Command))
            continue;
        CPMessageBody body = bodyFromFields(object.toObject(), CPMessageBodyType(kind), BodyForm::Stored);
        for (CPChatFile *file : filesOf(body))
            file->localPath = DirectoryUtils::currentPath(file->localPath);
        bodies.append(body);
    }
    return bodies;
}

CPMessageBodies bodiesFromStored(const QString &text)
{
    return createMessageBodysFromDicts(QJsonDocument::fromJson(text.toUtf8()).array());
}
