#include "app/homework/question/TemplatePage.h"

#include "platform/ui/Layout.h"
#include "platform/ui/Spinner.h"
#include "platform/ui/Theme.h"

void TemplatePage::open(const QString &name)
{
    mayOpen = [this](const QString &address) {
        const bool goes = mayGo(address);
        if (goes)
            isAway = !address.startsWith("qrc:");
        return goes;
    };
    connect(this, &WebPage::loaded, this, [this](bool success) {
        if (!success || isAway)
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
