#include "messaging/message/CPMessage.h"

#include "messaging/core/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"

#include <QDateTime>

#include <atomic>

namespace {

/// The time is a message's id too, so no two messages get the same one.
qint64 nextTime()
{
    static std::atomic<qint64> last = 0;
    qint64 before = last, next;
    do
        next = std::max(before + 1, QDateTime::currentMSecsSinceEpoch());
    while (!last.compare_exchange_weak(before, next));
    return next;
}

}

CPMessage::CPMessage(const QString &receiver, const CPMessageBodies &bodies)
    : CPMessage({}, CPConfigManager::shareManager().loginAccount(), receiver, bodies)
{
    timestamp = nextTime();
    messageId = QString::number(timestamp(), 16);
}

CPMessage::CPMessage(const QString &messageId, const QString &sender, const QString &receiver,
                     const CPMessageBodies &bodies)
    : from(sender), to(receiver), messageId(messageId), conversationChatter(receiver.toLower()), messageBodies(bodies)
{
}

bool CPMessage::changeBodiesDownloadStatus(CPAttachmentDownloadStatus from, CPAttachmentDownloadStatus to)
{
    return messageBodies.change([=](CPMessageBodies &bodies) {
        bool changed = false;
        for (CPMessageBody &body : bodies)
            for (CPChatFile *file : filesOf(body))
                if (file->downloadStatus == from) {
                    file->downloadStatus = to;
                    changed = true;
                }
        return changed;
    });
}

bool CPMessage::updateMessageExtToDB() const
{
    return DXDBManager::sharedInstance().messages.updateMessageForID(messageId(), ext());
}
