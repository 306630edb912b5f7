#include "app/homework/question/TemplatePage.h"

void TemplatePage::open(const QString &name)
{
    mayOpen = [this](const QString &address) {
        const bool goes = mayGo(address);
        if (goes)
            isAway = !address.startsWith("qrc:");
        return goes;
    };
    connect(this, &WebPage::loaded, this, [this](bool success) {
        if (success && !isAway)
            call("dealData", {pageData()}, [this](const QVariant &) { emit shown(); });
    });
    loadTemplate(name);
}
