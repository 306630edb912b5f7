/*
 * Turns a server's entries into a model and back, and builds the addresses for requests from it,
 * over HTTPS unless plain HTTP is both asked for and allowed.
 */
#include "messaging/config/CPHostModel.h"

#include "platform/base/Configuration.h"

CPHostModel CPHostModel::fromDictionary(const QVariantMap &fields)
{
    return {fields["domain"].toString(), fields["ip"].toString(), fields["port"].toString(),
            fields.value("protocol", "http").toString()};
}

QVariantMap CPHostModel::dictionaryFromModel() const
{
    QVariantMap fields{{"domain", domain}, {"ip", ip}, {"port", port}, {"protocol", protocol}};
    fields.removeIf([](const auto &field) { return field.value().toString().isEmpty(); });
    return fields;
}

QString CPHostModel::serverPath() const
{
    const QString plain = "http://" + hostName();
    return !isUseHttps() && configuration::allows(QUrl(plain)) ? plain : "https://" + hostName();
}

bool CPHostModel::serves(const QUrl &url) const
{
    const QString server = url.authority(); // in lower case
    return !server.isEmpty() && (server == ip.toLower() || server == domain.toLower());
}

void CPHostModel::nameIn(QNetworkRequest &request) const
{
    if (ip.isEmpty() || domain.isEmpty())
        return;
    request.setRawHeader("Host", domain.toUtf8());
    request.setPeerVerifyName(domain);
}
