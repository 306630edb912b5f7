#pragma once

#include <QWebEnginePage>

class BrowserView;

/// All that a page of ours reaches through its channel: a channel offers every method of the object behind it.
class CalledFunctions : public QObject
{
    Q_OBJECT

public:
    CalledFunctions(BrowserView *view, QObject *channel);
    Q_INVOKABLE void call(const QString &function, const QJsonArray &arguments);

private:
    BrowserView *view;
};

/// One page: where it may go, and what it may ask of the window. No question of a page opens a dialog that would stop
/// the event loop: what it asks the student comes by PageQuestions.
class BrowserPage : public QWebEnginePage
{
    Q_OBJECT

public:
    /// A page with a script has a channel to the view, for as long as it stays where it was opened.
    BrowserPage(BrowserView *view, const QUrl &address, const QString &script);

protected:
    bool acceptNavigationRequest(const QUrl &address, NavigationType type, bool isMainFrame) override;
    QWebEnginePage *createWindow(WebWindowType) override { return nullptr; }
    QStringList chooseFiles(FileSelectionMode, const QStringList &, const QStringList &) override { return {}; }
    void javaScriptAlert(const QUrl &, const QString &message) override;
    bool javaScriptConfirm(const QUrl &, const QString &) override { return false; }
    bool javaScriptPrompt(const QUrl &, const QString &, const QString &, QString *) override { return false; }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString &message, int line,
                                  const QString &source) override;

private:
    void offerChannel(const QString &script);

    BrowserView *view;
    QUrl home; // of a page with a channel
};
