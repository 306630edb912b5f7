#include "platform/web/BrowserView.h"

#include "platform/web/BrowserPage.h"
#include "platform/web/LocalPictures.h"

#include <QWebEngineHistory>
#include <QWebEngineSettings>

BrowserView::BrowserView(QWidget *parent) : QWebEngineView(parent)
{
    setContextMenuPolicy(Qt::NoContextMenu);
    connect(this, &QWebEngineView::loadStarted, this, [this] { started(); });
    connect(this, &QWebEngineView::loadFinished, this, [this](bool success) { loaded(success); });
    connect(this, &QWebEngineView::titleChanged, this, [this](const QString &title) { titled(title); });
    connect(this, &QWebEngineView::renderProcessTerminated, this, [this](auto status, int) {
        if (status != QWebEnginePage::NormalTerminationStatus)
            crashed();
    });
}

BrowserPage &BrowserView::makePage(const QUrl &address, const QString &script)
{
    auto *page = new BrowserPage(this, address, script);
    page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    page->settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
    setPage(page); // and deletes the one before
    return *page;
}

void BrowserView::open(const QUrl &address, const QString &script) { makePage(address, script).load(address); }

void BrowserView::showText(const QString &html) { makePage({}, {}).setHtml(html); }

void BrowserView::run(const QString &script, std::function<void(const QVariant &)> done)
{
    page()->runJavaScript(script, [done = std::move(done)](const QVariant &result) {
        if (done)
            done(result);
    });
}

bool BrowserView::canGoBack() const { return history()->canGoBack(); }

extern "C" Q_DECL_EXPORT WebEngine *makeWebEngine(QWidget *parent, WebEngine::PictureFile findPicture)
{
    static const bool installed = (LocalPictures::install(findPicture), true);
    Q_UNUSED(installed);
    return new BrowserView(parent);
}
