#pragma once

#include "platform/ui/screens/WebEngine.h"

#include <QWebEngineUrlSchemeHandler>

class QWebEnginePage;
class QWebEngineProfile;

/// Brings what pages ask the student to their views. A page asks by a request that it waits for, and so stands still
/// alone. In the browser's own way the client would have to wait in place, and every other page with it.
class PageQuestions : public QWebEngineUrlSchemeHandler
{
    Q_OBJECT

public:
    static constexpr const char *scheme = "ask";

    /// To be done once, before the browser starts.
    static void registerScheme();
    static void install(QWebEngineProfile &profile);

    /// Gives a page its alert(), confirm() and prompt(), and its fields for files, and hears what all pages ask by
    /// them. Each question has an address of its own.
    static void hear(QWebEnginePage &page, std::function<void(const QUrl &, const WebEngine::Question &)> ask);

    void requestStarted(QWebEngineUrlRequestJob *job) override;

signals:
    void asked(const QUrl &address, const WebEngine::Question &question);

private:
    using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
};
