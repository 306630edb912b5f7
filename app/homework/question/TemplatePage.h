#pragma once

#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/screens/WebPage.h"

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
    /// A question for the page: the item as the service sent it, but in place of its "content" as "parsed" what the
    /// program has read there, and the student's answers. A question that is gone has nothing in "parsed".
    static QJsonObject dataOf(const XGQuestionModel &question);

    /// Offer the page its functions first.
    void open(const QString &name);

    virtual QJsonObject pageData() const = 0;

    /// The page reports by asking to go to its own address with a query.
    virtual void takeReport(const QString &) {}

private:
    bool hasData = false;
};
