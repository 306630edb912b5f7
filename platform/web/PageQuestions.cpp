#include "platform/web/PageQuestions.h"

#include <QBuffer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QUuid>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

namespace {

constexpr const char *scheme = "ask";

// Pages change what they find, so this keeps what it needs of it. In a process that pages share, Qt runs the scripts of
// closed pages in a new one too, so that a question comes under all their names. A page that would rather not be left
// is not asked, as on a phone.
const QString functions = R"(
(() => {
    const Request = XMLHttpRequest, { open, send } = Request.prototype, { stringify } = JSON, most = 5000;
    const names = window[Symbol.for("names")] ??= [];
    names.push("%1");
    const answer = (...question) => {
        const request = new Request;
        const words = stringify(question.map(part => `${part}`.slice(0, most)));
        try {
            open.call(request, "GET", "ask:" + names + "?" + encodeURIComponent(words), false);
            send.call(request);
            return request.responseText;
        } catch {
            return null;
        }
    };
    window.alert = (message = "") => { answer("alert", message) };
    window.confirm = (message = "") => answer("confirm", message) !== null;
    window.prompt = (message = "", text = "") => answer("prompt", message, text);
    addEventListener("beforeunload", event => event.stopImmediatePropagation(), true);
})();
)";

// The student's answer on its way to the page. One that is dropped refuses.
class Answer
{
public:
    explicit Answer(QWebEngineUrlRequestJob *job) : job(job) {}
    Answer(const Answer &) = delete;

    ~Answer()
    {
        if (job)
            job->fail(QWebEngineUrlRequestJob::RequestDenied);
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

void PageQuestions::hear(QWebEnginePage &page, std::function<void(const WebEngine::Question &)> ask)
{
    const QString name = QUuid::createUuid().toString(QUuid::WithoutBraces); // so that no other page asks under it
    QWebEngineScript script;
    script.setName("questions");
    script.setSourceCode(functions.arg(name));
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(true);
    page.scripts().insert(script);
    connect(static_cast<const PageQuestions *>(page.profile()->urlSchemeHandler(scheme)), &PageQuestions::asked, &page,
            [name, ask = std::move(ask)](const QString &names, const WebEngine::Question &question) {
                if (names.contains(name))
                    ask(question);
            });
}

void PageQuestions::requestStarted(QWebEngineUrlRequestJob *job)
{
    const QUrl url = job->requestUrl();
    const QByteArray words = QByteArray::fromPercentEncoding(url.query(QUrl::FullyEncoded).toUtf8());
    const QJsonArray question = QJsonDocument::fromJson(words).array();
    emit asked(url.path(),
               {.function = question[0].toString(),
                .message = question[1].toString(),
                .suggestion = question[2].toString(),
                .agreed = [answer = std::make_shared<Answer>(job)](const QString &text) { answer->give(text); },
                .asker = job});
}
