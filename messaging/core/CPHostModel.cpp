/*
 * Builds a server's address, recognises its URLs and prepares requests that go to its IP address.
 */
#include "messaging/core/CPHostModel.h"

#include "platform/base/Configuration.h"

QString CPHostModel::serverPath() const
{
    const QString plain = "http://" + hostName();
    const bool isPlain = protocol.compare("https", Qt::CaseInsensitive) != 0 && configuration::allows(QUrl(plain));
    return isPlain ? plain : "https://" + hostName();
}

bool CPHostModel::serves(const QUrl &url) const
{
    // The authority includes a port: "example.org:8080" does not match the domain "example.org".
    const QString server = url.authority();
    return !server.isEmpty() && (server == ip || server == domain);
}

void CPHostModel::nameIn(QNetworkRequest &request) const
{
    if (ip.isEmpty() || domain.isEmpty())
        return;
    request.setRawHeader("Host", domain.toUtf8());
    request.setPeerVerifyName(domain);
}
