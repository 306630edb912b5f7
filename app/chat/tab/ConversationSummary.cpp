#include "app/chat/tab/ConversationSummary.h"

#include "app/chat/input/ConvertToCommonEmoticonsHelper.h"
#include "app/common/DateTexts.h"
#include "app/common/Emoji.h"
#include "app/session/JoinedChatrooms.h"
#include "app/session/People.h"
#include "messaging/Chirpa.h"
#include "platform/base/Texts.h"

namespace {

constexpr int longestLine = 300; // more than a row or a notification shows, even if all of it is codes

QString subjectOf(const QString &id, CPMessageType type)
{
    if (type == CPMessageType::ChatRoom)
        return JoinedChatrooms::all().value(id);
    for (const CPGroupPtr &group : Chirpa::sharedInstance().groups.groupList())
        if (group->groupId == id)
            return group->groupSubject();
    // As the conversation has kept it.
    const CPConversationPtr conversation = Conversations::sharedInstance().conversationForChatter({id, type});
    return conversation ? conversation->ext()["groupSubject"].toString() : QString();
}

}

ConversationSummary::ConversationSummary(const CPConversationPtr &conversation)
    : conversation(conversation), name(nameOf(conversation->chatter(), conversation->conversationType())),
      searched(conversation->isGroup() ? name : name + '\n' + People::shared().ownNameOf(conversation->chatter())),
      picture(conversation->isGroup() ? QString() : People::shared().pictureOf(conversation->chatter())),
      latest(conversation->latestMessage()), timestamp(latest ? latest->timestamp() : 0),
      unreadCount(int(conversation->unreadMessagesCount()))
{
}

QString ConversationSummary::nameOf(const QString &chatter, CPMessageType type)
{
    if (type == CPMessageType::Chat)
        return People::shared().nameOf(chatter);
    const QString subject = subjectOf(chatter, type);
    return subject.isEmpty() ? chatter : subject;
}

QString ConversationSummary::lineOf(const CPMessageBody &body)
{
    switch (messageBodyType(body)) {
    case CPMessageBodyType::Text: {
        const QString start = emoji::cut(std::get<CPTextMessageBody>(body).text.left(longestLine + 1), longestLine);
        return ConvertToCommonEmoticonsHelper::convertToSystemEmoticons(start).simplified();
    }
    case CPMessageBodyType::Image: return text("message.image1");
    case CPMessageBodyType::Video: return text("message.vidio1");
    case CPMessageBodyType::Location: return text("message.location1");
    case CPMessageBodyType::Voice: return text("message.voice1");
    default: return {};
    }
}

QString ConversationSummary::placeholder() const
{
    if (!conversation->isGroup())
        return "person_tovani";
    return conversation->ext()["isPublic"].toBool(true) ? "groupPublicHeader" : "groupPrivateHeader";
}

QString ConversationSummary::preview() const
{
    const CPMessageBodies bodies = latest ? latest->messageBodies() : CPMessageBodies();
    return bodies.isEmpty() ? QString() : lineOf(bodies.last());
}

QString ConversationSummary::time() const
{
    return latest ? dates::formattedTimeFromTimeInterval(timestamp) : QString();
}
