#include "messaging/chat/Acknowledgements.h"

#include "messaging/chat/Addressing.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/store/DXDBManager.h"
#include "messaging/xmpp/XMPPManager.h"

namespace {

ReceiptTable &table() { return DXDBManager::sharedInstance().receipts; }
QString account() { return CPConfigManager::shareManager().loginAccount(); }

}

Acknowledgements::Acknowledgements(ChatCore &chat) : chat(chat)
{
    const auto hear = [&](auto signal, CPMessageFlag flag) {
        QObject::connect(&chat.link, signal, chat.queue.context(),
                         [this, flag](const XMPPReceiptResp &response) { didReceive(flag, response); });
    };
    hear(&XMPPManager::didReceiveHasReadResponse, CPMessageFlag::ReadAcked);
    hear(&XMPPManager::didReceiveHasDeliveredResponse, CPMessageFlag::DeliveredAcked);
}

void Acknowledgements::sendReadAckForMessage(const CPMessagePtr &message)
{
    if (message && !message->isReadAcked())
        acknowledge(message, CPReceiptType::Response);
}

void Acknowledgements::sendHasDeliveredResponseForMessage(const CPMessagePtr &message)
{
    acknowledge(message, CPReceiptType::DeliveryResponse);
}

void Acknowledgements::acknowledge(const CPMessagePtr &message, CPReceiptType type)
{
    if (!message || message->isOfAnotherAccount())
        return;
    const CPReceipt receipt(*message, type);
    if (!send(receipt)) {
        table().insertReceipt(receipt, message->account());
        return;
    }
    const CPMessageFlag flag =
        type == CPReceiptType::Response ? CPMessageFlag::ReadAcked : CPMessageFlag::DeliveredAcked;
    message->tick(flag, true);
    DXDBManager::sharedInstance().messages.updateMessageForID(receipt.chatId, flag, true, message->account());
}

bool Acknowledgements::send(const CPReceipt &receipt)
{
    return receipt.type == CPReceiptType::DeliveryResponse ? sendDeliveredAck(receipt) : sendReadAck(receipt);
}

bool Acknowledgements::sendReadAck(const CPReceipt &receipt) { return chat.link.sendAck(responseOf(receipt)); }

bool Acknowledgements::sendDeliveredAck(const CPReceipt &receipt)
{
    return chat.link.sendDelivered(responseOf(receipt));
}

void Acknowledgements::replay()
{
    for (const CPReceiptType type : {CPReceiptType::DeliveryResponse, CPReceiptType::Response}) {
        for (const CPReceipt &receipt : loadAllReceiptsForType(type))
            if (send(receipt))
                removeReceipt(receipt);
    }
}

void Acknowledgements::didReceive(CPMessageFlag flag, const XMPPReceiptResp &response)
{
    CPReceipt receipt = receiptOf(response);
    const CPConversationPtr conversation = chat.conversations.conversationForChatter(receipt.from.toLower());
    if (!conversation)
        return;
    // Nobody speaks for a message that went to somebody else.
    const CPMessagePtr message = conversation->loadMessageWithId(receipt.chatId);
    if (message && message->conversationId() != conversation->conversationId())
        return;
    conversation->updateMessageWithId(receipt.chatId, flag, true);
    receipt.conversationChatter = conversation->chatter();
    emitLater(&chat,
              flag == CPMessageFlag::ReadAcked ? &ChatCore::didReceiveHasReadResponse
                                               : &ChatCore::didReceiveHasDeliveredResponse,
              receipt);
}

bool Acknowledgements::saveReceipt(const CPReceipt &receipt) { return table().replaceReceipt(receipt); }

bool Acknowledgements::saveReceipts(const QList<CPReceipt> &receipts) { return table().replaceReceipts(receipts); }

bool Acknowledgements::removeReceipt(const CPReceipt &receipt) { return table().deleteReceipt(receipt); }

bool Acknowledgements::removeReceipts(const QList<CPReceipt> &receipts) { return table().deleteReceipts(receipts); }

bool Acknowledgements::removeAllReceiptsForType(CPReceiptType type)
{
    return table().deleteAllReceiptsForType(type, account());
}

std::optional<CPReceipt> Acknowledgements::loadReceipt(const QString &messageId, CPReceiptType type) const
{
    return table().fetchReceiptForID(messageId, type);
}

QList<CPReceipt> Acknowledgements::loadReceipts(const QStringList &messageIds, CPReceiptType type) const
{
    return table().fetchReceiptsForIDs(messageIds, type);
}

QList<CPReceipt> Acknowledgements::loadAllReceiptsForType(CPReceiptType type) const
{
    return table().fetchReceiptsForType(type, account());
}
