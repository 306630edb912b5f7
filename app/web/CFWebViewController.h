#pragma once

#include "platform/ui/screens/ViewController.h"

class WebPage;

/// A web page as a screen of its own. Pushed, it goes back to the screen before; as the first screen of a presented
/// stack, it closes the stack.
class CFWebViewController : public ViewController
{
    Q_OBJECT

public:
    /// Texts that the service keeps, by their numbers there.
    enum class Article { Agreement = 4, TutoringHelp = 5, PointsRules = 8 };

    /// Any web address; the product's own site is configuration::text("website").
    CFWebViewController(const QString &url, const QString &navTitle);
    CFWebViewController(Article article, const QString &navTitle);

    void viewDidLoad() override;

protected:
    /// Fills the page, once.
    virtual void load(WebPage &page);

private:
    QString url;
    Article article = {};
    bool hasPage = false; // a link that fails later leaves it standing
};
