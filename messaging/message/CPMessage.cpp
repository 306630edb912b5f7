#include "messaging/message/CPMessage.h"

#include "messaging/config/CPConfigManager.h"
#include "messaging/message/BodyForm.h"
#include "messaging/message/MessageStore.h"

#include <QDateTime>

namespace {

// The time is a message's id too, so no two messages get the same one.
Shared<qint64> lastTime;

QString signedIn() { return CPConfigManager::shareManager().loginAccount(); }

bool write(CPMessage &message, MessageStore::Field field)
{
    MessageStore *store = MessageStore::current;
    return store && store->write(message, field);
}

}

CPMessage::CPMessage(const QString &receiver, const CPMessageBodies &bodies)
    : CPMessage(receiver.toLower(), signedIn(), bodies)
{
}

CPMessage::CPMessage(const QString &receiver, const QString &sender, const CPMessageBodies &bodies)
    : CPMessage({}, sender, receiver, bodies)
{
    conversationChatter = receiver;
    timestamp = lastTime.change([](qint64 &last) {
        last = std::max(last + 1, QDateTime::currentMSecsSinceEpoch());
        return last;
    });
    messageId = QString::number(timestamp(), 16);
}

CPMessage::CPMessage(const QString &messageId, const QString &sender, const QString &receiver,
                     const CPMessageBodies &bodies)
    : account(signedIn()), from(sender), to(receiver), messageId(messageId), conversationChatter(receiver.toLower()),
      messageBodies(bodies)
{
}

void CPMessage::continueAfter(qint64 time)
{
    lastTime.change([time](qint64 &last) { last = std::max(last, time); });
}

void CPMessage::tick(CPMessageFlag flag, bool on)
{
    switch (flag) {
    case CPMessageFlag::Read: isRead = on; break;
    case CPMessageFlag::ReadAcked: isReadAcked = on; break;
    case CPMessageFlag::DeliveredAcked: isDeliveredAcked = on; break;
    }
}

bool CPMessage::isOfAnotherAccount() const
{
    const QString owner = account();
    return !owner.isEmpty() && owner != signedIn();
}

bool CPMessage::contains(CPMessageBodyType kind) const
{
    return std::ranges::any_of(messageBodies(), [kind](const auto &body) { return messageBodyType(body) == kind; });
}

CPMessageBodies CPMessage::addMessageBody(const CPMessageBody &body)
{
    return messageBodies.change([&](CPMessageBodies &bodies) { return bodies << body; });
}

CPMessageBodies CPMessage::removeMessageBody(const CPMessageBody &body)
{
    return messageBodies.change([&](CPMessageBodies &bodies) {
        bodies.removeAll(body);
        return bodies;
    });
}

bool CPMessage::changeBodiesDownloadStatusFrom(CPAttachmentDownloadStatus from, CPAttachmentDownloadStatus to)
{
    return messageBodies.change([=](CPMessageBodies &bodies) {
        bool changed = false;
        for (CPMessageBody &body : bodies)
            for (CPChatFile *file : filesOf(body))
                if (file->attachmentDownloadStatus == from) {
                    file->attachmentDownloadStatus = to;
                    changed = true;
                }
        return changed;
    });
}

bool CPMessage::updateMessageDeliveryStateToDB() { return write(*this, MessageStore::Field::DeliveryState); }

bool CPMessage::updateMessageExtToDB() { return write(*this, MessageStore::Field::Ext); }

bool CPMessage::updateMessageBodiesToDB() { return write(*this, MessageStore::Field::Bodies); }

bool CPMessage::updateMessageStatusFailedToDB()
{
    using Status = CPAttachmentDownloadStatus;
    if (from() != account())
        return changeBodiesDownloadStatusFrom(Status::Downloading, Status::Failed) && updateMessageBodiesToDB();
    if (deliveryState() != CPMessageDeliveryState::Delivering)
        return false;
    deliveryState = CPMessageDeliveryState::Failed;
    return updateMessageDeliveryStateToDB();
}

QString CPMessage::description() const
{
    QJsonArray bodies;
    for (const CPMessageBody &body : messageBodies())
        bodies.append(compactJson(fieldsOf(body, BodyForm::Description)));
    QJsonObject fields{{"requireEncryption", requireEncryption()},
                       {"timestamp", timestamp()},
                       {"messageType", int(messageType())},
                       {"isAcked", isReadAcked()},
                       {"bodies", bodies}};
    for (const auto &[key, name] : {std::pair{"from", from()},
                                    {"to", to()},
                                    {"messageId", messageId()},
                                    {"groupSenderName", isGroup() ? groupSenderName() : QString()}})
        if (!name.isNull())
            fields.insert(key, name);
    if (!ext().isEmpty())
        fields.insert("ext", ext());
    return compactJson(fields);
}
