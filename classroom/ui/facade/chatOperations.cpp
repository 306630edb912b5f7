#include "classroom/ui/facade/Call.h"

using Manager = BKBroadcastManager;

namespace {

// The log is uploaded, so it has no texts.
QString lengths(const BKChatMessage &message)
{
    return QString("text length: %1 richText length: %2 ").arg(message.text().size()).arg(message.richText().size());
}

}

bool Manager::sendMessage(const BKChatMessage &message, qint64 toUser)
{
    return logged(lengths(message) + QString("userID: %1").arg(toUser))
        .forward(&IRoutine::ChatSendToUser, message.text(), message.richText(), toUser);
}

bool Manager::sendMessageToPanelist(const BKChatMessage &message)
{
    return logged(lengths(message)).forward(&IRoutine::ChatSendToPanelist, message.text(), message.richText());
}

bool Manager::sendMessageToPublic(const BKChatMessage &message)
{
    return logged(lengths(message)).forward(&IRoutine::ChatSendToPublic, message.text(), message.richText());
}
