#pragma once

#include "app/web/CFWebViewController.h"
#include "platform/device/Sharing.h"

/// The page of a start notice. One that may be shared has a button for it, and what is shared is an invitation: its
/// link names the student, who must be signed in for that. Any page can ask for the share sheet by itself.
class CFShareWebView : public CFWebViewController
{
    Q_OBJECT

public:
    CFShareWebView(const QVariantMap &notice, bool mayShare);

    void viewDidLoad() override;

protected:
    void load(WebPage &page) override;

private:
    void shareBtn();
    void shareForPage();
    sharing::Content invitation() const;

    QVariantMap notice;
    bool mayShare;
    int uncalledFor = 0;
};
