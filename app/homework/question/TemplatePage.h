#pragma once

#include "platform/ui/screens/WebPage.h"

#include <QJsonObject>

/// A page of our own that draws questions. Whenever it has loaded, it is handed what to draw by its function
/// `dealData`; it stays where it is, whatever a question holds.
class TemplatePage : public WebPage
{
    Q_OBJECT

public:
    using WebPage::WebPage;

    bool isShown() const { return hasData; }

signals:
    /// The page has drawn its data.
    void shown();

    /// The student wants to see the web page behind a link.
    void linkTapped(const QString &address);

protected:
    /// Offer the page its functions first.
    void open(const QString &name);

    virtual QJsonObject pageData() const = 0;

    /// The page reports by asking to go to its own address with a query.
    virtual void takeReport(const QString &) {}

private:
    bool hasData = false;
};
