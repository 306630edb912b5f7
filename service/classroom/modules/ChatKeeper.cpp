/*
 * Records public chat messages in the journal as they pass, and sends a newcomer those it holds
 * for him in one cache unit.
 */
#include "service/classroom/modules/ChatKeeper.h"

#include "classroom/room/base/UserInfo.h"
#include "classroom/room/base/XmlMessage.h"
#include "classroom/room/chat/chatTexts.h"
#include "service/classroom/Session.h"

namespace service::classroom {

void ChatKeeper::welcome(const Peer &peer)
{
    ChatCachePdu cache;
    for (std::string &xml : journal.payloadsFor(peer))
        cache.entries.push_back({0, std::move(xml)});
    if (!cache.entries.empty())
        session.tell(peer.id, ModulePdu::Encode(cache));
}

// In the cache only the message itself tells whose it is.
bool ChatKeeper::admit(const Peer &peer, std::uint32_t destination, std::string_view xml)
{
    constexpr std::size_t longestText = 0x7FFE;
    // A message is kept only if it went to everybody, is at most 32766 bytes long and names its
    // real sender; any other is still admitted.
    if (destination == session.channelOfAll && xml.size() <= longestText
        && XmlDocument(xml).child("ems").number<UserId>("senderId") == peer.userId)
        journal.add("", xml);
    return true;
}

bool ChatKeeper::isForStaff(const ResourceItem &resource) const
{
    // Of the channels only the panelists' is for staff; whatever is not a channel is for staff
    // too.
    return resource.type != RESOURCE_CHANNEL || resource.description == panelistChannelName;
}

}
