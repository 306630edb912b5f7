#include "app/homework/question/TemplatePage.h"

#include "platform/base/Configuration.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Layout.h"

void TemplatePage::open(const QString &name)
{
    offer("openLink", [this](const QJsonArray &values) {
        if (const QString address = values[0].toString(); configuration::isWebAddress(QUrl(address)))
            emit linkTapped(address);
    });
    mayOpen = [this, own = "qrc:/pages/" + name](const QString &address) {
        if (address.startsWith(own + '?'))
            takeReport(address.sliced(own.size() + 1));
        return address == own;
    };
    connect(this, &WebPage::loaded, this, [this](bool success) {
        if (!success)
            return;
        call("dealData", {pageData()}, [this](const QVariant &) {
            hasData = true;
            emit shown();
        });
    });

    constexpr int side = 28;
    auto *spinner = new Spinner(theme::faint, this);
    place(spinner, [this] { return QRect((width() - side) / 2, height() / 3, side, side); });
    connect(this, &WebPage::loaded, spinner, &QObject::deleteLater);
    loadTemplate(name);
    spinner->raise(); // over the browser, which is there by now
}
