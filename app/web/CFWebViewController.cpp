/*
 * Puts a web page on a screen, with a loading hint over it and an excuse for when nothing could be
 * shown. viewDidLoad() builds the views and connects the page's signals before it calls load(),
 * which fills the page from an address or with a fetched text and which a subclass may replace.
 * From then on the signals decide what is seen, and hasPage remembers whether a load has ever
 * succeeded.
 */
#include "app/web/CFWebViewController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/device/Photos.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/WebPage.h"

CFWebViewController::CFWebViewController(const QString &address, const QString &navTitle) : url(address)
{
    setTitle(navTitle);
}

CFWebViewController::CFWebViewController(Article wanted, const QString &navTitle) : article(wanted)
{
    setTitle(navTitle);
}

void CFWebViewController::viewDidLoad()
{
    if (navigation() && navigation()->screens().first() == this)
        setLeftItem({.picture = "nav_back", .tapped = [this] { dismiss(); }});
    auto *page = new WebPage(this);
    place(page, [this] { return rect(); });
    // Comes after the page among the children and therefore lies above it when shown.
    QWidget *excuse = new XGNoDataView("icon_smile", text("web.failed"));
    excuse->setParent(this);
    place(excuse, [this] { return rect(); });
    excuse->hide();
    page->choosePhoto = [](QObject *asker, const auto &chosen) {
        photos::choose(asker, 1, [=](const QList<QImage> &pictures) {
            // Encoding a photo takes time, so it is done in the background and not while the
            // window waits.
            inBackground([picture = pictures.first()] { return jpegOf(picture, 85); }, asker, chosen);
        });
    };
    connect(page, &WebPage::started, this, [this] { showHudInView(this, "加载中...", false); });
    connect(page, &WebPage::readable, this, &ViewController::hideHud);
    connect(page, &WebPage::stopped, this, [=, this] {
        hideHud();
        excuse->setVisible(!hasPage); // until a file is found there
    });
    connect(page, &WebPage::loaded, this, [=, this](bool success) {
        hideHud();
        hasPage |= success;
        // If the first load fails, the excuse and the error hint appear. If a later link fails,
        // hasPage is already set and only the hint does. A page with a notice of its own gets
        // neither.
        excuse->setVisible(!hasPage && !page->hasNotice());
        if (!success && !page->hasNotice())
            hints::showError("加载失败");
    });
    load(*page);
}

void CFWebViewController::load(WebPage &page)
{
    // Article() is 0, which none of the enumerators has, so it means that the screen was made with
    // an address.
    if (article == Article())
        return page.load(url);
    showHud("加载中...");
    api().getHelpinfoDetailWithID(int(article),
                                  {&page, [this, &page](const Reply &reply) {
                                       hideHud();
                                       if (reply.isAccepted() && !reply.rows().isEmpty())
                                           page.showText(reply.rows().first().toMap()["content"].toString());
                                   }});
}
