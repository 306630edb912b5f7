#pragma once

#include "platform/ui/WebPage.h"

#include <QJsonObject>

/// A page of our own that draws questions. Whenever it has loaded, it is handed what to draw by its function
/// `dealData`; a foreign page that a link has led to is handed nothing.
class TemplatePage : public WebPage
{
    Q_OBJECT

public:
    using WebPage::WebPage;

    bool isShown() const { return hasData; }

signals:
    /// The page has drawn its data.
    void shown();

protected:
    /// Offer the page its functions first.
    void open(const QString &name);

    virtual QJsonObject pageData() const = 0;

    /// Whether the page may go to an address; an address may be a message instead.
    virtual bool mayGo(const QString &) { return true; }

private:
    bool hasData = false;
    bool isAway = false;
};
