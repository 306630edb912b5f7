#include "platform/web/PageQuestions.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

namespace {

// Pages change what they find, so this keeps what it needs of it. A page that would rather not be left is not asked, as
// on a phone. Of a new window only the address is told, so a form that sends to one gets this window instead.
constexpr char functions[] = R"(
(() => {
    const Request = XMLHttpRequest, { open, send } = Request.prototype, { stringify } = JSON, { random } = Math;
    const most = 5000;
    const answer = (...question) => {
        const request = new Request;
        const words = stringify(question.map(part => `${part}`.slice(0, most)));
        try {
            open.call(request, "GET", "ask:" + random() + "?" + encodeURIComponent(words), false);
            send.call(request);
            return request.responseText;
        } catch {
            return null;
        }
    };
    window.alert = (message = "") => { answer("alert", message) };
    window.confirm = (message = "") => answer("confirm", message) !== null;
    window.prompt = (message = "", text = "") => answer("prompt", message, text);
    addEventListener("click", event => {
        const field = event.target;
        if (field.type !== "file")
            return;
        setTimeout(() => { // after the page itself, which may prevent it
            const photo = event.defaultPrevented ? null : answer("photo");
            if (photo === null)
                return;
            const chosen = new DataTransfer;
            const bytes = Uint8Array.from(atob(photo), byte => byte.charCodeAt());
            chosen.items.add(new File([bytes], "photo.jpg", { type: "image/jpeg" }));
            field.files = chosen.files;
            ["input", "change"].forEach(name => field.dispatchEvent(new Event(name, { bubbles: true })));
        });
    }, true);
    const leaving = new Event("beforeunload"), { dispatchEvent } = window;
    addEventListener("beforeunload", event => {
        if (event.isTrusted) {
            event.stopImmediatePropagation();
            dispatchEvent(leaving); // keeps nobody, but the page may save what was typed
        }
    }, true);
    const forms = HTMLFormElement.prototype, { submit } = forms;
    const keepHere = form => {
        if (/^_(blank|new)$/i.test(form.getAttribute("target")))
            form.setAttribute("target", "_top");
    };
    forms.submit = function () {
        keepHere(this);
        submit.call(this);
    };
    addEventListener("submit", event => keepHere(event.target));
})();
)";

// The student's answer on its way to the page. One that is dropped refuses; the thread that reads a photo may do that.
class Answer
{
public:
    explicit Answer(QWebEngineUrlRequestJob *job) : job(job) {}
    Answer(const Answer &) = delete;

    ~Answer()
    {
        QMetaObject::invokeMethod(qApp, [job = job] {
            if (job)
                job->fail(QWebEngineUrlRequestJob::RequestDenied);
        });
    }

    void give(const QString &text)
    {
        if (!job)
            return;
        auto *bytes = new QBuffer(job);
        bytes->setData(text.toUtf8());
        bytes->open(QIODevice::ReadOnly);
        std::exchange(job, nullptr)->reply("text/plain", bytes);
    }

private:
    QPointer<QWebEngineUrlRequestJob> job; // goes with the page
};

}

void PageQuestions::registerScheme()
{
    QWebEngineUrlScheme entry(scheme);
    entry.setSyntax(QWebEngineUrlScheme::Syntax::Path);
    entry.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled
                   | QWebEngineUrlScheme::ContentSecurityPolicyIgnored);
    QWebEngineUrlScheme::registerScheme(entry);
}

void PageQuestions::install(QWebEngineProfile &profile)
{
    profile.installUrlSchemeHandler(scheme, new PageQuestions(&profile));
}

void PageQuestions::hear(QWebEnginePage &page, std::function<void(const QUrl &, const WebEngine::Question &)> ask)
{
    QWebEngineScript script;
    script.setName("questions");
    script.setSourceCode(functions);
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(true);
    page.scripts().insert(script);
    connect(static_cast<const PageQuestions *>(page.profile()->urlSchemeHandler(scheme)), &PageQuestions::asked, &page,
            std::move(ask));
}

void PageQuestions::requestStarted(QWebEngineUrlRequestJob *job)
{
    const QUrl url = job->requestUrl();
    const QByteArray words = QByteArray::fromPercentEncoding(url.query(QUrl::FullyEncoded).toUtf8());
    const QJsonArray question = QJsonDocument::fromJson(words).array();
    emit asked(url,
               {.site = job->initiator(),
                .function = question[0].toString(),
                .message = question[1].toString(),
                .suggestion = question[2].toString(),
                .agreed = [answer = std::make_shared<Answer>(job)](const QString &text) { answer->give(text); },
                .asker = job});
}
