#include "platform/ui/screens/WebPage.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/WebEngine.h"

#include <QHideEvent>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QTimer>

#include <algorithm>
#include <array>

namespace {

bool isName(const QString &text)
{
    static const QRegularExpression form("^[A-Za-z_$][A-Za-z0-9_$]*$");
    return form.match(text).hasMatch();
}

// Whether a page is the service's own, by its host and port: only such a one may ask something of the client.
bool isOwn(const QUrl &page)
{
    const auto origin = [](const QUrl &url) {
        return std::tuple(url.scheme(), url.host(), url.port(url.scheme() == "http" ? 80 : 443));
    };
    return std::ranges::any_of(std::array{"api", "website"}, [&](const char *key) {
        return origin(configuration::secured(QUrl(configuration::text(key)))) == origin(page);
    });
}

QString toScript(const QJsonArray &values)
{
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

}

WebPage::WebPage(QWidget *parent) : QWidget(parent) {}

WebPage::~WebPage() = default;

void WebPage::load(const QString &address)
{
    const QUrl url = configuration::secured(address.trimmed());
    if (!configuration::isWebAddress(url))
        return emit loaded(false);
    const bool mayCall = isOwn(url) && !functions.isEmpty();
    open([url, script = mayCall ? functionsScript() : QString()](WebEngine &engine) { engine.open(url, script); });
}

void WebPage::loadTemplate(const QString &name)
{
    open([this, url = QUrl("qrc:/pages/" + name)](WebEngine &engine) { engine.open(url, functionsScript()); });
}

void WebPage::showText(const QString &html)
{
    open([html](WebEngine &engine) { engine.showText(html); });
}

void WebPage::open(const std::function<void(WebEngine &)> &page)
{
    lastPage = page;
    endWaiting();
    delete std::exchange(failure, nullptr);
    if (!engine) {
        engine.reset(WebEngine::make(this));
        if (!engine) {
            showFailure();
            emit loaded(false);
            return;
        }
        engine->started = [this] { emit started(); };
        engine->readable = [this] { emit readable(); };
        engine->loaded = [this](bool success) { finish(success); };
        engine->titled = [this](const QString &title) { emit titleChanged(title); };
        engine->called = [this](const QString &name, const QJsonArray &arguments) {
            if (const auto function = functions.value(name))
                function(arguments);
        };
        engine->mayOpen = [this](const QUrl &address) { return !mayOpen || mayOpen(address.toString()); };
        engine->alerted = [this](const QString &message) { showAlert(message); };
        engine->crashed = [this] { showFailure(); };
    }
    engine->view()->setGeometry(rect());
    engine->view()->show();
    loading = true;
    page(*engine);
}

void WebPage::finish(bool success)
{
    loading = false;
    if (!success)
        endWaiting();
    for (const Call &call : std::exchange(waiting, {}))
        engine->run(call.script, call.done);
    emit loaded(success);
}

// The calls were meant for a page that will not come.
void WebPage::endWaiting()
{
    for (const Call &call : std::exchange(waiting, {}))
        if (call.done)
            QTimer::singleShot(0, this, [done = call.done] { done({}); });
}

void WebPage::showFailure()
{
    loading = false;
    endWaiting();
    delete failure;
    failure = new Panel(this);
    place(failure, [this] { return rect(); });
    auto *message = new Label(text("web.crashed"), {.colour = theme::text, .alignment = Qt::AlignCenter}, failure);
    place(message, [this] { return QRect(0, height() / 2 - 60, width(), 40); });
    auto *again = new Button(text("web.reload"), outlinedButton, failure);
    place(again, [this] { return QRect(width() / 2 - 60, height() / 2 - 10, 120, 40); });
    // Later: loading again takes the button away, which is still being tapped.
    connect(
        again, &Button::clicked, this, [this] { open(std::function(lastPage)); }, Qt::QueuedConnection);
    failure->show();
}

// A page may raise alerts without end, and each keeps the student from the back button.
void WebPage::showAlert(const QString &message)
{
    if (!isVisible() || !std::exchange(mayAlert, false))
        return;
    const bool isAnother = std::exchange(hasAlerted, true);
    Alert{.message = message,
          .buttons = isAnother ? QStringList{text("web.noMoreAlerts"), text("ok")} : QStringList{text("ok")},
          .chosen = [=, this](int button, const QStringList &) { mayAlert = !isAnother || button == 1; }}
        .show(this);
}

void WebPage::offer(const QString &name, std::function<void(const QJsonArray &)> function)
{
    Q_ASSERT(isName(name));
    functions.insert(name, std::move(function));
}

QString WebPage::functionsScript() const
{
    return QString("for (const name of %1) window[name] = (...values) => tovani.call(name, values);")
        .arg(toScript(QJsonArray::fromStringList(functions.keys())));
}

void WebPage::call(const QString &function, const QJsonArray &arguments, std::function<void(const QVariant &)> done)
{
    const Call call{isName(function) ? QString("window.%1(...%2)").arg(function, toScript(arguments)) : QString(),
                    std::move(done)};
    if (engine && !failure && !loading)
        return engine->run(call.script, call.done);
    waiting.append(call);
    if (!loading)
        endWaiting();
}

bool WebPage::canGoBack() const { return engine && engine->canGoBack(); }

void WebPage::goBack()
{
    if (engine)
        engine->goBack();
}

void WebPage::stopVideo()
{
    if (engine && !failure)
        engine->run("document.querySelectorAll('audio, video').forEach(media => media.pause())", {});
}

void WebPage::hideEvent(QHideEvent *event)
{
    if (!event->spontaneous()) // as that of a minimised window is
        stopVideo();
}

void WebPage::resizeEvent(QResizeEvent *)
{
    if (engine)
        engine->view()->setGeometry(rect());
}
