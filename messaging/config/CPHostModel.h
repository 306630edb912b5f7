#pragma once

#include <QNetworkRequest>
#include <QString>
#include <QUrl>
#include <QVariantMap>

/// One server: the engine connects to its IP address when it has one, else to its name.
struct CPHostModel {
    /// A host as a dictionary has the entries that are not empty.
    static CPHostModel fromDictionary(const QVariantMap &fields);
    QVariantMap dictionaryFromModel() const;

    QString domain = {};
    QString ip = {};
    QString port = {};
    QString protocol = "http";

    QString hostName() const { return ip.isEmpty() ? domain : ip; }
    /// That of XMPP unless another is named.
    quint16 chatPort() const { return port.isEmpty() ? 5222 : port.toUShort(); }
    bool isUseHttps() const { return protocol.compare("https", Qt::CaseInsensitive) == 0; }

    /// "https://192.0.2.7". Plain HTTP only where the configuration allows it.
    QString serverPath() const;
    QString serverAppkeyPath(const QString &urlAppkey) const { return serverPath() + "/" + urlAppkey; }

    bool serves(const QUrl &url) const;

    /// Names the server by its domain in a request to its IP address: certificates are made out to names.
    void nameIn(QNetworkRequest &request) const;
};
