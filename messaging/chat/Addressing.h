#pragma once

#include "messaging/message/CPReceipt.h"
#include "messaging/message/Payload.h"
#include "messaging/xmpp/XMPPChatdata.h"

// The engine knows people and groups by their names, the link by their addresses.

XMPPChatdata chatdataOf(const WireMessage &wire);
XMPPReceiptResp responseOf(const CPReceipt &receipt);

/// The sender's name is empty when its address is none of this application's.
WireMessage wireMessageOf(const XMPPChatdata &chat);
CPReceipt receiptOf(const XMPPReceiptResp &response);
