#pragma once

#include "messaging/config/CPUsernameConverter.h"
#include "messaging/xmpp/XMPPJID.h"

/// The names of CPUsernameConverter, for addresses as stanzas carry them. What cannot be the one gives the empty other.
namespace addresses {

inline QString ofUser(const QString &username)
{
    const XMPPJID address(CPUsernameConverter::username2Key(username));
    return address.isFull() ? QString() : address.bare();
}

inline QString userOf(const XMPPJID &address)
{
    return address.user().isEmpty() ? QString() : CPUsernameConverter::key2Username(address.bare());
}

inline QString groupOf(const XMPPJID &address)
{
    return address.user().isEmpty() ? QString() : CPUsernameConverter::key2GroupId(address.bare());
}

}
