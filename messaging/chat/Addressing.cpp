#include "messaging/chat/Addressing.h"

#include "messaging/config/CPUsernameConverter.h"
#include "messaging/message/CPAnonymousHelper.h"

using namespace CPUsernameConverter;

namespace {

QString addressOf(const QString &name, bool isGroup, bool isAnonymous)
{
    if (isGroup || !isAnonymous)
        return isGroup ? groupId2Key(name) : username2Key(name);
    const auto [groupId, nick] = CPAnonymousHelper::parseAnonymousChatter(name);
    return groupId2Key(groupId, nick);
}

QString nameOf(const QString &address, bool isGroup, bool isAnonymous, const QString &nick)
{
    const QString name = isGroup || isAnonymous ? key2GroupId(address) : key2Username(address);
    return isAnonymous && !isGroup && !name.isEmpty() ? CPAnonymousHelper::generateChatterWithGroupID(name, nick)
                                                      : name;
}

}

XMPPChatdata chatdataOf(const WireMessage &wire)
{
    const bool isGroup = wire.type != CPMessageType::Chat;
    const QString sender = username2Key(wire.from);
    return {.fromJid = sender,
            .toJid = addressOf(wire.to, isGroup, wire.isAnonymous),
            .timestamp = wire.timestamp,
            .chatId = wire.id,
            .rawMessage = wire.payload,
            .isEncrypted = wire.isEncrypted,
            .isGroup = isGroup,
            .isChatroom = wire.type == CPMessageType::ChatRoom,
            .groupSenderJid = isGroup ? sender : QString(),
            .isAnonymous = wire.isAnonymous};
}

XMPPReceiptResp responseOf(const CPReceipt &receipt)
{
    return {{.fromJid = username2Key(receipt.from),
             .toJid = addressOf(receipt.to, receipt.isGroup, receipt.isAnonymous),
             .chatId = receipt.chatId,
             .isAnonymous = receipt.isAnonymous}};
}

WireMessage wireMessageOf(const XMPPChatdata &chat)
{
    return {.id = chat.chatId,
            .from = nameOf(chat.fromJid, chat.isGroup, chat.isAnonymous, chat.anonymousNick),
            .to = key2Username(chat.toJid),
            .nickname = chat.anonymousNick,
            .type = chat.isChatroom ? CPMessageType::ChatRoom
                : chat.isGroup      ? CPMessageType::GroupChat
                                    : CPMessageType::Chat,
            .timestamp = chat.timestamp,
            .payload = chat.rawMessage,
            .isEncrypted = chat.isEncrypted,
            .isAnonymous = chat.isAnonymous,
            .isOffline = chat.isOfflineMessage};
}

CPReceipt receiptOf(const XMPPReceiptResp &response)
{
    CPReceipt receipt;
    receipt.chatId = response.chatId;
    receipt.from = nameOf(response.fromJid, false, response.isAnonymous, response.anonymousNick);
    receipt.to = nameOf(response.toJid, response.isGroup, false, {});
    receipt.type = CPReceiptType::Response;
    receipt.isAnonymous = response.isAnonymous;
    return receipt;
}
