#include "classroom/ui/facade/proxies.h"

#include "classroom/base/Singleton.h"
#include "classroom/net/http/AuthInfoGetter.h"
#include "classroom/net/http/ProxyMgr.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

#include <QPointer>
#include <QUrl>

#include <set>

namespace {

// The engine reads the usual variables by itself, with the hosts that they are not for.
bool areInEnvironment()
{
    return std::ranges::any_of(std::array{"http_proxy", "https_proxy", "all_proxy"}, [](const QByteArray &name) {
        return qEnvironmentVariableIsSet(name) || qEnvironmentVariableIsSet(name.toUpper());
    });
}

}

namespace proxies {

void useDesktops(const QString &host, const QObject *asker)
{
    const auto look = [host] {
        std::vector<std::string> texts;
        if (areInEnvironment())
            return texts;
        for (const QString scheme : {"http://", "https://"})
            std::ranges::move(
                textsOf(QNetworkProxyFactory::systemProxyForQuery(QNetworkProxyQuery(QUrl(scheme + host)))),
                std::back_inserter(texts));
        return texts;
    };
    inBackground(look, asker, [](const std::vector<std::string> &texts) {
        CSingletonT<CProxyManager>::Instance().SetProxies(texts);
    });
}

std::vector<std::string> textsOf(const QList<QNetworkProxy> &found)
{
    std::vector<std::string> texts;
    for (const QNetworkProxy &proxy : found) {
        if (proxy.type() == QNetworkProxy::NoProxy)
            break;
        const auto encoded = [](const QString &text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); };
        const QString login =
            proxy.user().isEmpty() ? "" : encoded(proxy.user()) + ':' + encoded(proxy.password()) + '@';
        const QString scheme = proxy.type() == QNetworkProxy::Socks5Proxy ? "socks5://" : "http://";
        texts.push_back((scheme + login + proxy.hostName() + ':' + QString::number(proxy.port())).toStdString());
    }
    return texts;
}

void askForLogins(QObject *lesson)
{
    using Getter = CAuthInfoGetter;
    const auto refused = std::make_shared<std::set<std::string>>();
    const auto ask = [=, lesson = QPointer(lesson)](const std::string &prompt, const Getter::Answer &answer) {
        if (!lesson || refused->contains(prompt))
            return;
        const auto chosen = [=](int button, const QStringList &fields) {
            if (button == 1)
                return answer(HttpCredentials{fields[0].toStdString(), fields[1].toStdString()});
            refused->insert(prompt);
            answer(std::nullopt);
        };
        Alert{.title = text("proxy.title"),
              .message = QString::fromStdString(prompt),
              .buttons = {text("cancel"), text("ok")},
              .chosen = chosen,
              .fields = {{.placeholder = text("proxy.name")},
                         {.placeholder = text("proxy.password"), .echo = QLineEdit::Password}}}
            .show(lesson);
    };
    CSingletonT<Getter>::Instance().SetDialog(ask);
}

}
