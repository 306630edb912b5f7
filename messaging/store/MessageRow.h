#pragma once

#include "messaging/message/CPMessage.h"
#include "messaging/store/SqliteDatabase.h"

/// A message and its row.
namespace messagerow {

/// Every column of MessageV1, in the order in which rows are read and written.
inline constexpr char columns[] =
    "messageId,conversationChatter,mfrom,mto,isGroup,groupSenderName,requireBeforeSend,requireOnServer,deliveryState,"
    "messageBodies,ext,mtimestamp,isRead,isReadAcked,isDeliveredAcked,isAnonymous";

/// The message of a row whose columns start at the given one, in the store of the account.
CPMessagePtr messageFromResultSet(const SqliteRows &row, const QString &account, int first = 0);

bool insert(SqliteDatabase &database, const CPMessage &message);
bool replace(SqliteDatabase &database, const CPMessage &message);

/// An extension dictionary as it is stored: an empty text when it is empty.
QString extText(const QJsonObject &ext);
QJsonObject extFromText(const QByteArray &text);

}
