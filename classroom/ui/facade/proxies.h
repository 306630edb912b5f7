#pragma once

#include <QList>
#include <QNetworkProxy>

#include <string>
#include <vector>

/// How the engine's own connections come past the proxies of the network that the machine is in.
namespace proxies {

/// Gives the engine those that the desktop's settings name for this host. That may take a while, and ends with the
/// asker.
void useDesktops(const QString &host, const QObject *asker);

/// While the lesson lives, one alert asks the person for the name and password that a proxy or a server wants to know.
/// Who would rather not is not asked again.
void askForLogins(QObject *lesson);

/// In the engine's words, as far as a direct way is preferred to the rest.
[[nodiscard]] std::vector<std::string> textsOf(const QList<QNetworkProxy> &found);

}
