/*
 * Shows the page of a notice and opens the share sheet for it, from a button in the bar or at the
 * page's own request. Both ways meet in shareBtn(), which offers the login instead of the sheet to
 * those who are not signed in. Requests of the page pass shareForPage() first, which counts the
 * ones that no tap can have caused. The shared content is put together anew from the notice each
 * time.
 */
#include "app/web/CFShareWebView.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/XGHelper.h"
#include "app/session/Destinations.h"
#include "app/session/Session.h"
#include "app/web/CnTopShareView.h"
#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/AlertView.h"
#include "platform/ui/screens/WebPage.h"

#include <QUrlQuery>

namespace {

constexpr int mostUncalledFor = 3; // a double click makes one

}

CFShareWebView::CFShareWebView(const QVariantMap &shown, bool may)
    : CFWebViewController(shown["url"].toString(), shown["des"].toString()), notice(shown), mayShare(may)
{
}

void CFShareWebView::viewDidLoad()
{
    if (mayShare)
        setRightItem({.picture = "share3", .tapped = [this] { shareBtn(); }});
    CFWebViewController::viewDidLoad();
}

void CFShareWebView::load(WebPage &page)
{
    // Offered before the address is loaded, so that the page can ask as soon as it runs.
    page.offer("share", [this](const QJsonArray &) { shareForPage(); });
    page.load(notice["url"].toString());
}

// While a question is open the student cannot have tapped the page: one that goes on asking would never let them
// leave.
void CFShareWebView::shareForPage()
{
    const bool isAsked = window()->findChild<AlertView *>({}, Qt::FindDirectChildrenOnly)
        || window()->findChild<Sheet *>({}, Qt::FindDirectChildrenOnly);
    // The count is never set back. With the fourth such request it passes the limit of 3, and from
    // then on the page's requests do nothing, while the button in the bar still works because it
    // calls shareBtn() itself.
    if (!isOnScreen() || isAsked)
        ++uncalledFor;
    else if (uncalledFor <= mostUncalledFor)
        shareBtn();
}

void CFShareWebView::shareBtn()
{
    if (session::isSignedIn()) {
        // Without mayShare there is no button, so only the page can have led here, and the sheet
        // gets empty content.
        CnTopShareView::show(mayShare ? invitation() : sharing::Content(), this);
        return;
    }
    Alert{.title = text("prompt"),
          .message = "您还没有登录，去登录？只有登录成功才能分享哦!",
          .buttons = {text("cancel"), text("ok")},
          .chosen =
              [this](int button, const QStringList &) {
                  if (button == 1)
                      present(destinations::login(true));
              }}
        .show(this);
}

sharing::Content CFShareWebView::invitation() const
{
    const QVariantMap wanted = notice["share_content"].toMap();
    // A notice may come without anything to share; then its own page is shared.
    QUrl address(wanted["share_url"].toString());
    if (!configuration::isWebAddress(address))
        address = notice["url"].toString();
    // Built from the address, so its own parameters stay: "a=1" becomes "a=1&uid=…&mobile=…".
    QUrlQuery query(address);
    query.addQueryItem("uid", settings().text(keys::uid));
    query.addQueryItem("mobile", XGHelper::maskedAccount(settings().text(keys::account)));
    address.setQuery(query);
    const QString title = wanted["share_title"].toString();
    return {.title = title.isEmpty() ? notice["des"].toString() : title,
            .text = wanted["share_text"].toString(),
            .address = address.toString(QUrl::FullyEncoded),
            .picture = wanted["head_img"].toString()};
}
