#pragma once

#include <QNetworkRequest>
#include <QString>
#include <QUrl>

/// One server: the engine connects to its IP address when it has one, else to its name.
struct CPHostModel {
    QString domain = {};
    QString ip = {};
    QString port = {};
    QString protocol = "http";

    QString hostName() const { return ip.isEmpty() ? domain : ip; }

    /// "https://192.0.2.7". Plain HTTP only where the configuration allows it.
    QString serverPath() const;

    bool serves(const QUrl &url) const;

    /// Names the server by its domain in a request to its IP address: certificates are made out to names.
    void nameIn(QNetworkRequest &request) const;
};
