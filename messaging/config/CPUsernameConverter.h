#pragma once

#include <QString>

/// Turns the names that people use into the addresses of the link, and back. An empty name has an empty address.
/// Addresses come without a resource, and may come without a domain. Names keep their case. An address of another
/// application or domain has an empty name.
namespace CPUsernameConverter {

/// "org#app_bob@chat.example.com". The user "bot" is the service's echo.
QString username2Key(const QString &username);
QString key2Username(const QString &address);

/// "org#app_17@groups.example.com", and a member who goes by a nickname there.
QString groupId2Key(const QString &groupId);
QString groupId2Key(const QString &groupId, const QString &nickname);
QString key2GroupId(const QString &address);

/// The group or the user behind the address.
QString key2Chatter(const QString &address);

}
