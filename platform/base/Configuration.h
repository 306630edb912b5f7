#pragma once

#include <QJsonObject>
#include <QString>
#include <QUrl>

/// Hosts, keys and application secrets. The defaults are resources/configuration.json; a file named by
/// TOVANI_CONFIGURATION, else configuration.json in the application's Library folder, overrides single entries.
/// Between the two stands the file named by TOVANI_SERVICE, in which the local service tells where it really is.
namespace configuration {

const QJsonObject &defaults();

QString text(const QString &key);

/// An override for this run, as the local service's address or a test needs.
void set(const QString &key, const QString &value);

/// Whether a request may go to the address: https anywhere, http only to the hosts listed under "plainHttpHosts".
[[nodiscard]] bool allows(const QUrl &url);

/// The address as it may be fetched: with https where plain http is not allowed.
[[nodiscard]] QUrl secured(QUrl url);

/// Whether an address that came from outside may be opened or fetched at all: http or https, with a host.
[[nodiscard]] bool isWebAddress(const QUrl &url);

}
