#pragma once

#include <QString>

/// An address on the link, "user@domain/resource", in the form in which addresses are compared: user and domain are
/// folded to lower case. A text that is no address gives the empty one.
class XMPPJID
{
public:
    XMPPJID() = default;
    explicit XMPPJID(const QString &text);
    XMPPJID(const QString &user, const QString &domain, const QString &resource = {});

    QString user() const { return userPart; }
    QString domain() const { return domainPart; }
    QString resource() const { return resourcePart; }

    QString bare() const { return userPart.isEmpty() ? domainPart : userPart + '@' + domainPart; }
    QString full() const { return isFull() ? bare() + '/' + resourcePart : bare(); }
    XMPPJID bareJID() const { return withResource({}); }
    XMPPJID withResource(const QString &resource) const { return {userPart, domainPart, resource}; }

    bool isEmpty() const { return domainPart.isEmpty(); }
    bool isFull() const { return !resourcePart.isEmpty(); }
    bool operator==(const XMPPJID &) const = default;

private:
    QString userPart, domainPart, resourcePart;
};
