#include "messaging/xmpp/SaslLogin.h"

#include <gsasl.h>

#include <algorithm>

namespace {

// A server names how often the password is to be hashed. More than this, which takes a second or two, would hold up
// the link's queue and whoever waits for it; usual are some thousand.
constexpr qlonglong mostRounds = 2'000'000;

bool wantsTooMuch(const QString &challenge)
{
    return std::ranges::any_of(QByteArray::fromBase64(challenge.toLatin1()).split(','), [](const QByteArray &field) {
        bool isNumber = true;
        return field.startsWith("i=") && (field.mid(2).toLongLong(&isNumber) > mostRounds || !isNumber);
    });
}

}

QString SaslLogin::choose(const QStringList &offered, bool isEncrypted)
{
    for (const char *mechanism : {"SCRAM-SHA-256", "SCRAM-SHA-1", "DIGEST-MD5"})
        if (offered.contains(mechanism))
            return mechanism;
    return isEncrypted && offered.contains("PLAIN") ? "PLAIN" : "";
}

SaslLogin::SaslLogin(const QString &mechanism, const XMPPJID &jid, const QString &password)
{
    if (gsasl_init(&library) != GSASL_OK || gsasl_client_start(library, qPrintable(mechanism), &session) != GSASL_OK)
        return;
    gsasl_property_set(session, GSASL_AUTHID, qUtf8Printable(jid.user()));
    gsasl_property_set(session, GSASL_PASSWORD, qUtf8Printable(password));
    gsasl_property_set(session, GSASL_SERVICE, "xmpp");
    gsasl_property_set(session, GSASL_HOSTNAME, qUtf8Printable(jid.domain()));
    gsasl_property_set(session, GSASL_REALM, qUtf8Printable(jid.domain()));
}

SaslLogin::~SaslLogin()
{
    gsasl_finish(session);
    gsasl_done(library);
}

std::optional<QString> SaslLogin::step(const QString &challenge)
{
    if (!session || isComplete || wantsTooMuch(challenge))
        return {};
    char *output = nullptr;
    const int outcome = gsasl_step64(session, challenge == u"=" ? "" : qPrintable(challenge.trimmed()), &output);
    if (outcome != GSASL_OK && outcome != GSASL_NEEDS_MORE)
        return {};
    isComplete = outcome == GSASL_OK;
    const QString answer = QString::fromLatin1(output);
    gsasl_free(output);
    return answer;
}

bool SaslLogin::accepts(const QString &success) { return isComplete || (step(success) && isComplete); }
