#include "platform/web/BrowserPage.h"

#include "platform/web/BrowserView.h"
#include "platform/web/PageQuestions.h"
#include "platform/web/Visitor.h"

#include <QAuthenticator>
#include <QFile>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QTimer>
#include <QWebChannel>
#include <QWebEngineDownloadRequest>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineUrlRequestInterceptor>

namespace {

bool isWeb(const QUrl &address) { return address.scheme() == "https" || address.scheme() == "http"; }

// Many addresses end in "download.aspx", and many servers know no better type than some bytes.
QString kindOf(const QWebEngineDownloadRequest &file)
{
    const QMimeType type = QMimeDatabase().mimeTypeForName(file.mimeType());
    return type.isValid() && !type.isDefault() ? type.preferredSuffix() : QFileInfo(file.suggestedFileName()).suffix();
}

// The addresses that a page has asked for in a frame, as a file or as a question, by which it knows its own: to ask a
// file for its page crashes when that was left, and a question knows none.
class PageRequests : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        const auto type = request.resourceType();
        if (type == QWebEngineUrlRequestInfo::ResourceTypeMainFrame
            || type == QWebEngineUrlRequestInfo::ResourceTypeSubFrame
            || request.requestUrl().scheme() == PageQuestions::scheme)
            addresses.insert(request.requestUrl());
    }

    QSet<QUrl> addresses;
};

// The channel's own script answers only after a round trip. Until then calls are kept. In a process that pages share,
// Qt runs the scripts of closed pages in a new one too; a second channel would take the first one's answers.
const QString connection = R"(
const tovani = window[Symbol.for("tovani")] ??= (() => {
    const waiting = [];
    const client = { call: (...call) => waiting.push(call) };
    new QWebChannel(qt.webChannelTransport, channel => {
        client.call = (name, values) => channel.objects.functions.call(name, values);
        waiting.forEach(call => client.call(...call));
    });
    return client;
})();
)";

// Makes a page without a layout for phones as small as the view asks for, once its width has come to rest: it would
// breathe with whatever slides in from beside it. What nobody can scroll to, such as a menu that waits there, does not
// count. The view's width is told, as the page counts fewer points when it is looked at more closely; from farther away
// it has more room.
const QString fitting = R"(
(() => {
    const page = document.documentElement;
    const fit = before => {
        window.fits = null;
        const layout = document.querySelector("meta[name=viewport i]")?.content ?? "width=980";
        if (!/width\s*=\s*\d/i.test(layout))
            return;
        if ([page, document.body].some(part => !part || getComputedStyle(part).overflowX === "hidden"))
            return;
        const zoom = page.style.zoom;
        page.style.zoom = "";
        const width = page.scrollWidth, room = Math.max(window.room, innerWidth);
        if (width !== before) {
            page.style.zoom = zoom;
            window.fits = setTimeout(requestAnimationFrame, 200, () => fit(width));
        } else if (width > room) {
            page.style.zoom = Math.max(0.25, room / width);
        }
    };
    window.room = %1;
    window.fits ??= setTimeout(fit);
})()
)";

}

CalledFunctions::CalledFunctions(BrowserView *called, QObject *channel) : QObject(channel), view(called) {}

void CalledFunctions::call(const QString &function, const QJsonArray &arguments) { view->called(function, arguments); }

BrowserPage::BrowserPage(BrowserView *parent, const QUrl &address, const QString &script)
    : QWebEnginePage(visitor::profile().get(), parent), view(parent), home(script.isEmpty() ? QUrl() : address)
{
    connect(this, &QObject::destroyed, [profile = visitor::profile()] {}); // the page needs it until then
    if (!home.isEmpty())
        offerChannel(script);
    if (isWeb(address))
        connect(this, &QWebEnginePage::contentsSizeChanged, this,
                [this] { runJavaScript(fitting.arg(view->width()), QWebEngineScript::ApplicationWorld); });
    connect(this, &QWebEnginePage::newWindowRequested, this, [this](const QWebEngineNewWindowRequest &request) {
        if (isWeb(request.requestedUrl()))
            setUrl(request.requestedUrl());
    });
    // Such as the place. Without an answer the page would wait for ever.
    connect(this, &QWebEnginePage::featurePermissionRequested, this,
            [this](const QUrl &site, Feature feature) { setFeaturePermission(site, feature, PermissionDeniedByUser); });
    // Calls it off. Left alone, the browser would try an empty name and password 31 times.
    connect(this, &QWebEnginePage::authenticationRequired, this,
            [](const QUrl &, QAuthenticator *answer) { *answer = QAuthenticator(); });
    auto *requests = new PageRequests(this);
    setUrlRequestInterceptor(requests);
    PageQuestions::hear(*this, [=, this](const QUrl &address, const WebEngine::Question &question) {
        if (requests->addresses.remove(address))
            view->asked(question);
    });
    // Never accepted, so nothing is fetched. What a script has made itself is there at once, while its page is seen.
    connect(profile(), &QWebEngineProfile::downloadRequested, this, [=, this](const QWebEngineDownloadRequest *file) {
        if (isWeb(file->url()) ? requests->addresses.remove(file->url()) : view->isVisible())
            view->foundFile(file->url(), kindOf(*file));
    });
}

void BrowserPage::offerChannel(const QString &script)
{
    auto *channel = new QWebChannel(this);
    channel->registerObject("functions", new CalledFunctions(view, channel));
    setWebChannel(channel);

    QFile library(":/qtwebchannel/qwebchannel.js");
    if (!library.open(QIODevice::ReadOnly))
        qWarning("The script of the web channel is missing");
    QWebEngineScript start;
    start.setName("functions");
    start.setSourceCode("(() => {" + library.readAll() + connection + script + "})();");
    start.setInjectionPoint(QWebEngineScript::DocumentCreation);
    start.setWorldId(QWebEngineScript::MainWorld);
    start.setRunsOnSubFrames(false);
    scripts().insert(start);
}

bool BrowserPage::acceptNavigationRequest(const QUrl &address, NavigationType, bool isMainFrame)
{
    if (!isMainFrame)
        return isWeb(address) || address.scheme() == "about" || address.scheme() == "data";
    if (view->mayOpen && !view->mayOpen(address))
        return false;
    if (home.isEmpty())
        return isWeb(address) || address.scheme() == "data";
    if (address.scheme() == home.scheme() && address.authority() == home.authority())
        return true;
    // A foreign page must not find what this one was offered.
    if (isWeb(address))
        QTimer::singleShot(0, view, [view = view, address] { view->open(address, {}); });
    return false;
}

// Of a frame without an address, which gets no script: it goes on at once.
void BrowserPage::javaScriptAlert(const QUrl &site, const QString &message)
{
    view->asked({.site = site, .function = "alert", .message = message, .agreed = [](const QString &) {}});
}

void BrowserPage::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString &message, int line,
                                           const QString &source)
{
    if (home.scheme() == "qrc" && level == ErrorMessageLevel)
        qWarning("%s:%d: %s", qPrintable(source), line, qPrintable(message));
}
