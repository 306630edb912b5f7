#pragma once

#include "app/web/CFWebViewController.h"

/// The page of a recorded lesson. The page of one that costs money calls goPayAPP(id, price) to have it bought.
class CFWebViewLuKeViewController : public CFWebViewController
{
    Q_OBJECT

public:
    explicit CFWebViewLuKeViewController(const QString &url) : CFWebViewController(url, "Tovani微课堂"), address(url) {}

    void viewWillAppear() override;

protected:
    void load(WebPage &page) override;

private:
    void goPayAPP(const QString &lesson, const QString &price);

    QString address;
    WebPage *webView = nullptr;
    bool wasAtPayment = false;
};
