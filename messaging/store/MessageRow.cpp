#include "messaging/store/MessageRow.h"

#include "messaging/message/BodyForm.h"
#include "messaging/message/StoredBodies.h"

#include <QJsonDocument>

#include <tuple>

namespace messagerow {
namespace {

// The fields in the order of the columns.
template <typename Message>
auto fields(Message &message)
{
    return std::tie(message.messageId, message.conversationChatter, message.from, message.to, message.messageType,
                    message.groupSenderName, message.requireEncryption, message.isEncryptedOnServer,
                    message.deliveryState, message.messageBodies, message.ext, message.timestamp, message.isRead,
                    message.isReadAcked, message.isDeliveredAcked, message.isAnonymous);
}

QString stored(const QString &text) { return text; }
QString stored(const CPMessageBodies &bodies) { return storedBodies(bodies); }
QString stored(const QJsonObject &ext) { return extText(ext); }
template <typename Number>
qint64 stored(Number number)
{
    return qint64(number);
}

QString read(const SqliteRows &row, int column, const QString &) { return row.text(column); }
CPMessageBodies read(const SqliteRows &row, int column, const CPMessageBodies &)
{
    return bodiesFromStored(row.text(column));
}
QJsonObject read(const SqliteRows &row, int column, const QJsonObject &) { return extFromText(row.utf8(column)); }
template <typename Number>
Number read(const SqliteRows &row, int column, Number)
{
    return Number(row.integer(column));
}

// Only group messages have a sender besides the one in mfrom.
const QByteArray into = " INTO MessageV1 (" + QByteArray(columns)
    + ") VALUES (?1,?2,?3,?4,?5,CASE ?5 WHEN 0 THEN '' ELSE ?6 END,?7,?8,?9,?10,?11,?12,?13,?14,?15,?16)";

bool write(SqliteDatabase &database, const QByteArray &statement, const CPMessage &message)
{
    return std::apply([&](const auto &...field) { return database.run(statement, stored(field())...); },
                      fields(message));
}

}

CPMessagePtr messageFromResultSet(const SqliteRows &row, const QString &account, int first)
{
    auto message = std::make_shared<CPMessage>(QString(), QString(), QString(), CPMessageBodies());
    message->account = account;
    int column = first;
    std::apply([&](auto &...field) { ((field = read(row, column++, field())), ...); }, fields(*message));
    return message;
}

bool insert(SqliteDatabase &database, const CPMessage &message)
{
    static const QByteArray statement = "INSERT" + into;
    return write(database, statement, message);
}

bool replace(SqliteDatabase &database, const CPMessage &message)
{
    static const QByteArray statement = "REPLACE" + into;
    return write(database, statement, message);
}

QString extText(const QJsonObject &ext) { return ext.isEmpty() ? QString("") : compactJson(ext); }

QJsonObject extFromText(const QByteArray &text)
{
    return text.isEmpty() ? QJsonObject() : QJsonDocument::fromJson(text).object();
}

}
