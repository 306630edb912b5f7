#include "platform/ui/screens/WebPage.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QDesktopServices>
#include <QHideEvent>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QTimer>

#include <algorithm>
#include <array>

namespace {

// Of a question. The functions that a page gets keep it short, but a page can ask without them, and a million letters
// take minutes to lay out.
constexpr int mostLetters = 5000;

constexpr int mostByATap = 2; // questions, as "sure?" and "done": a page that asks more by itself may go on for ever

bool isName(const QString &text)
{
    static const QRegularExpression form("^[A-Za-z_$][A-Za-z0-9_$]*$");
    return form.match(text).hasMatch();
}

// Whether a page is the service's own, by its host and port: only such a one may ask something of the client. What lies
// on the host for uploads, others have made.
bool isOwn(const QUrl &page)
{
    const auto origin = [](const QUrl &url) {
        return std::tuple(url.scheme(), url.host(), url.port(url.scheme() == "http" ? 80 : 443));
    };
    return std::ranges::any_of(std::array{"api", "website", "payApi", "questionApi"}, [&](const char *key) {
        return origin(configuration::secured(QUrl(configuration::text(key)))) == origin(page);
    });
}

// What the browser leaves to a program for papers. Nothing that runs is among it.
bool isDocument(const QString &kind)
{
    static const QStringList kinds{"pdf", "doc", "docx", "wps", "xls", "xlsx", "ppt", "pptx", "rtf"};
    return kinds.contains(kind, Qt::CaseInsensitive);
}

// Only the address: the system's browser takes the file, as any other that the student fetches.
void openInSystem(const QUrl &address)
{
    if (!QDesktopServices::openUrl(address))
        hints::showError(text("web.noProgram"));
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
    delete std::exchange(notice, nullptr);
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
        engine->stopped = [this] {
            loading = false;
            endWaiting();
            emit stopped();
        };
        engine->titled = [this](const QString &title) { emit titleChanged(title); };
        engine->called = [this](const QString &name, const QJsonArray &arguments) {
            if (const auto function = functions.value(name))
                function(arguments);
        };
        engine->mayOpen = [this](const QUrl &address) { return !mayOpen || mayOpen(address.toString()); };
        engine->tapped = [this] {
            lastTap.start();
            questions = 0;
        };
        engine->asked = [this](const WebEngine::Question &question) { ask(question); };
        engine->foundFile = [this](const QUrl &file, const QString &kind) { offerFile(file, kind); };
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
    // Later: loading again takes the button away, which is still being tapped.
    showInstead(text("web.crashed"), text("web.reload"),
                [this] { QTimer::singleShot(0, this, [this] { open(std::function(lastPage)); }); });
}

void WebPage::showInstead(const QString &words, const QString &action, const std::function<void()> &tapped)
{
    delete notice;
    notice = new Panel(this);
    place(notice, [this] { return rect(); });
    auto *message = new Label(words, {.colour = theme::text, .alignment = Qt::AlignCenter}, notice);
    place(message, [this] { return QRect(0, height() / 2 - 60, width(), 40); });
    auto *button = new Button(action, outlinedButton, notice);
    place(button, [this] { return QRect(width() / 2 - 60, height() / 2 - 10, 120, 40); });
    connect(button, &Button::clicked, this, tapped);
    notice->show();
}

// A page may ask without end, and each question keeps the student from the back button.
void WebPage::ask(const WebEngine::Question &question)
{
    if (!isVisible() || openQuestion || (hasHadEnough && questions >= mostByATap))
        return;
    const bool isPhoto = question.function == "photo";
    if (isPhoto && (!choosePhoto || !takeTap()))
        return;
    openQuestion = new QObject(this);
    if (question.asker)
        connect(question.asker, &QObject::destroyed, openQuestion, &QObject::deleteLater);
    if (isPhoto)
        return choosePhoto(openQuestion, [=, this](const QByteArray &jpeg) {
            delete openQuestion; // the page may ask at once whether to send it
            question.agreed(jpeg.toBase64());
        });
    QStringList buttons{text("ok")};
    if (question.function != "alert")
        buttons.prepend(text("cancel"));
    if (++questions > mostByATap)
        buttons.prepend(text("web.noMoreAlerts"));
    QList<Alert::Field> fields;
    if (question.function == "prompt")
        fields.append({.text = question.suggestion});
    // Without its site it would look like a question of the client's own, such as one for the password.
    Alert{.title = text("web.page").arg(question.site.host(QUrl::FullyEncoded)),
          .message = question.message.left(mostLetters),
          .buttons = buttons,
          .chosen =
              [=, this](int button, const QStringList &texts) {
                  delete openQuestion;
                  hasHadEnough |= buttons[button] == text("web.noMoreAlerts");
                  if (button == buttons.size() - 1)
                      question.agreed(texts.value(0));
              },
          .fields = fields}
        .show(openQuestion);
}

// Whether the student has just tapped in the page. Each tap leads to one thing.
bool WebPage::takeTap()
{
    constexpr int longest = 5000; // as long as a browser lets a page open a window after a tap
    const bool isTapped = lastTap.isValid() && !lastTap.hasExpired(longest);
    lastTap.invalidate();
    return isTapped;
}

// A page may come to a file by itself, and then the student is asked.
void WebPage::offerFile(const QUrl &address, const QString &kind)
{
    const bool isTapped = takeTap();
    const bool isOffered = isDocument(kind) && configuration::isWebAddress(address), hasPage = engine->hasPage();
    const auto open = [address](const QString & = {}) { openInSystem(address); };
    if (!hasPage && isOffered)
        showInstead(text("web.file"), text("web.openFile"), open);
    else if (!hasPage)
        showFailure();
    if (!hasPage || !isOffered)
        return emit loaded(false);
    if (isTapped && isVisible())
        return open();
    ask({.site = address, .function = "confirm", .message = text("web.file"), .agreed = open});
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
    if (engine && !notice && !loading)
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
    if (engine && !notice)
        engine->run("document.querySelectorAll('audio, video').forEach(media => media.pause())", {});
}

void WebPage::hideEvent(QHideEvent *event)
{
    if (event->spontaneous()) // as that of a minimised window is
        return;
    delete openQuestion; // while it waits, every page of its site stands still, also one that a notice has led to
    stopVideo();
}

void WebPage::resizeEvent(QResizeEvent *)
{
    if (engine)
        engine->view()->setGeometry(rect());
}
