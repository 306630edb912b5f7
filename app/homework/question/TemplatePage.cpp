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
        if (!success || isAway)
            return;
        call("dealData", {pageData()}, [this](const QVariant &) {
            hasData = true;
            emit shown();
        });
    });
    loadTemplate(name);
}
