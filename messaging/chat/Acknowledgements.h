#pragma once

#include "messaging/chat/ChatCore.h"

struct XMPPReceiptResp;

/// Tells senders that their messages have arrived or were read, and hears the same of the account's own. What cannot
/// be sent waits in the store for the next reconnection. Any thread may call.
class Acknowledgements
{
public:
    explicit Acknowledgements(ChatCore &chat);

    /// Once for a message, however often it is asked.
    void sendReadAckForMessage(const CPMessagePtr &message);
    void sendHasReadResponseForMessage(const CPMessagePtr &message) { sendReadAckForMessage(message); }
    void sendHasDeliveredResponseForMessage(const CPMessagePtr &message);

    /// False, and dropped, while the link is down.
    bool sendReadAck(const CPReceipt &receipt);
    bool sendDeliveredAck(const CPReceipt &receipt);

    /// Sends those that have waited; each leaves the store when it has gone out.
    void replay();

    // The receipts in the store.

    bool saveReceipt(const CPReceipt &receipt);
    bool saveReceipts(const QList<CPReceipt> &receipts);
    bool removeReceipt(const CPReceipt &receipt);
    bool removeReceipts(const QList<CPReceipt> &receipts);
    bool removeAllReceiptsForType(CPReceiptType type);
    std::optional<CPReceipt> loadReceipt(const QString &messageId, CPReceiptType type) const;
    QList<CPReceipt> loadReceipts(const QStringList &messageIds, CPReceiptType type) const;
    QList<CPReceipt> loadAllReceiptsForType(CPReceiptType type) const;

private:
    bool send(const CPReceipt &receipt);
    void acknowledge(const CPMessagePtr &message, CPReceiptType type);
    void didReceive(CPMessageFlag flag, const XMPPReceiptResp &response);

    ChatCore &chat;
};
