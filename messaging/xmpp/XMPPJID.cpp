#include "messaging/xmpp/XMPPJID.h"

#include <stringprep.h>

#include <algorithm>
#include <optional>

namespace {

constexpr qsizetype longestPart = 1023;

bool needsNoPreparation(QChar c)
{
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || QLatin1String("#-._").contains(c);
}

std::optional<QString> prepared(const QString &part, const Stringprep_profile *profile)
{
    if (part.size() <= longestPart && std::ranges::all_of(part, needsNoPreparation))
        return part;
    QByteArray bytes = part.toUtf8();
    if (bytes.size() > longestPart || bytes.contains('\0'))
        return {};
    bytes.append(longestPart + 1 - bytes.size(), '\0');
    if (stringprep(bytes.data(), bytes.size(), {}, profile) != STRINGPREP_OK)
        return {};
    return QString::fromUtf8(bytes.constData());
}

}

XMPPJID::XMPPJID(const QString &text)
{
    const qsizetype slash = text.indexOf('/');
    const QString bare = text.left(slash);
    const qsizetype at = bare.indexOf('@');
    *this = {at < 0 ? QString() : bare.left(at), bare.mid(at + 1), slash < 0 ? QString() : text.mid(slash + 1)};
}

XMPPJID::XMPPJID(const QString &user, const QString &domain, const QString &resource)
{
    const auto name = prepared(user, stringprep_xmpp_nodeprep), host = prepared(domain, stringprep_nameprep),
               place = prepared(resource, stringprep_xmpp_resourceprep);
    if (!name || !host || !place || host->isEmpty() || host->contains('@') || host->contains('/'))
        return;
    userPart = *name;
    domainPart = *host;
    resourcePart = *place;
}
