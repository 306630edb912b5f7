#include "platform/web/BrowserView.h"

#include "platform/web/BrowserPage.h"
#include "platform/web/LocalPictures.h"
#include "platform/web/PageQuestions.h"
#include "platform/web/Visitor.h"

#include <QShortcut>
#include <QTouchEvent>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

namespace {

// Sees to it that what a page links to, shows or is sent on to travels as safely as the page itself.
class Securing : public QWebEngineUrlRequestInterceptor
{
public:
    Securing(WebEngine::Secured secured, QObject *parent) : QWebEngineUrlRequestInterceptor(parent), secured(secured) {}

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        if (const QUrl address = secured(request.requestUrl()); address != request.requestUrl())
            request.redirect(address);
    }

private:
    WebEngine::Secured secured;
};

// As the browser sees it, for which a finger that slips farther scrolls the page.
bool isTap(const QEvent *event)
{
    constexpr int slop = 15;
    if (event->type() != QEvent::TouchEnd)
        return event->type() == QEvent::MouseButtonRelease || event->type() == QEvent::KeyPress;
    const QEventPoint &finger = static_cast<const QTouchEvent *>(event)->points().first();
    return QLineF(finger.pressPosition(), finger.position()).length() <= slop;
}

}

BrowserView::BrowserView(QWidget *parent) : QWebEngineView(parent)
{
    setContextMenuPolicy(Qt::NoContextMenu);
    connect(this, &QWebEngineView::loadStarted, this, [this] { started(); });
    connect(this, &QWebEngineView::loadProgress, this, &BrowserView::look);
    connect(this, &QWebEngineView::titleChanged, this, [this](const QString &title) { titled(title); });
    connect(this, &QWebEngineView::renderProcessTerminated, this, [this](auto status, int) {
        if (status != QWebEnginePage::NormalTerminationStatus)
            crashed();
    });
    // The browser itself obeys two fingers, and the wheel with Ctrl.
    const std::pair<const char *, double> keys[] = {{"Ctrl++", 1.25}, {"Ctrl+=", 1.25}, {"Ctrl+-", 0.8}, {"Ctrl+0", 0}};
    for (const auto &[key, times] : keys)
        connect(new QShortcut(QKeySequence(key), this), &QShortcut::activated, this,
                [this, times = times] { setZoomFactor(times > 0 ? zoomFactor() * times : 1); });
}

// The page still reports while it is taken down, when nobody is left to hear it.
BrowserView::~BrowserView()
{
    disconnect(this);
    page()->disconnect(this);
}

// Each step of the loading is told, the first look of the page among them. When a link is tapped again, the next load
// may have begun before the page answers.
void BrowserView::look(int percent)
{
    constexpr int pageBefore = 10; // is still there until then
    progress = percent;
    if (percent > pageBefore)
        run("performance.getEntriesByName('first-contentful-paint').length", [this](const QVariant &looks) {
            if (looks.toInt() > 0 && progress > pageBefore)
                readable();
        });
}

BrowserPage &BrowserView::makePage(const QUrl &address, const QString &script)
{
    auto *page = new BrowserPage(this, address, script);
    page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    // A link that is dropped beside a field would take away what has been typed into the others.
    page->settings()->setAttribute(QWebEngineSettings::NavigateOnDropEnabled, false);
    // Our own pages fit the window, and have marks of their own.
    const bool isOurs = address.scheme() == "qrc";
    page->settings()->setAttribute(QWebEngineSettings::ShowScrollBars, !isOurs);
    for (QShortcut *key : findChildren<QShortcut *>())
        key->setEnabled(!isOurs);
    connect(page, &QWebEnginePage::loadingChanged, this, [this, page](const QWebEngineLoadingInfo &load) {
        if (page != this->page() || load.status() == QWebEngineLoadingInfo::LoadStartedStatus)
            return;
        if (load.status() == QWebEngineLoadingInfo::LoadStoppedStatus)
            stopped();
        else
            loaded(load.status() == QWebEngineLoadingInfo::LoadSucceededStatus);
    });
    setPage(page); // and deletes the one before
    return *page;
}

void BrowserView::open(const QUrl &address, const QString &script) { makePage(address, script).load(address); }

void BrowserView::showText(const QString &html) { makePage({}, {}).setHtml(html); }

void BrowserView::run(const QString &script, std::function<void(const QVariant &)> done)
{
    page()->runJavaScript(script, [done = std::move(done), view = std::weak_ptr(life)](const QVariant &result) {
        if (done && !view.expired())
            done(result);
    });
}

void BrowserView::childEvent(QChildEvent *event)
{
    if (event->added())
        event->child()->installEventFilter(this);
    QWebEngineView::childEvent(event);
}

// Qt may lose a finger that comes second, and tells the browser nothing while that is disabled. The browser would count
// such a finger for ever, and so mistake all that come later. It is told by the last finger's own end, whose time it
// needs: a cancel without one, if heard first, sets its clock wrong for all flings.
bool BrowserView::eventFilter(QObject *browser, QEvent *event)
{
    if (isTap(event))
        tapped();
    const auto *touch = dynamic_cast<QTouchEvent *>(event);
    if (!touch)
        return false;
    if (touch->type() == QEvent::TouchBegin)
        fingers.clear();
    const QList<QEventPoint> counted = fingers.values();
    if (isEnabled()) {
        for (const QEventPoint &point : touch->points()) {
            if (point.state() == QEventPoint::Released)
                fingers.remove(point.id());
            else
                fingers.insert(point.id(), point);
        }
    }
    if (touch->type() != QEvent::TouchEnd || fingers.isEmpty())
        return false;
    QTouchEvent cancelled(QEvent::TouchCancel, touch->pointingDevice(), {}, counted);
    cancelled.setTimestamp(touch->timestamp());
    static_cast<QWidget *>(browser)->setAttribute(Qt::WA_Disabled, false);
    browser->event(&cancelled);
    static_cast<QWidget *>(browser)->setAttribute(Qt::WA_Disabled, !isEnabled());
    return true;
}

bool BrowserView::hasPage() const { return history()->count() > 0; }

bool BrowserView::canGoBack() const { return history()->canGoBack(); }

extern "C" Q_DECL_EXPORT WebEngine *makeWebEngine(QWidget *parent, WebEngine::PictureFile findPicture,
                                                  WebEngine::Secured secured)
{
    if (static bool isSetUp = false; !std::exchange(isSetUp, true)) {
        LocalPictures::registerScheme();
        PageQuestions::registerScheme();
        visitor::setUp([=](QWebEngineProfile &profile) {
            LocalPictures::install(profile, findPicture);
            PageQuestions::install(profile);
            profile.setUrlRequestInterceptor(new Securing(secured, &profile));
        });
    }
    return new BrowserView(parent);
}
