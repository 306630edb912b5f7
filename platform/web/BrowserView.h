#pragma once

#include "platform/ui/screens/WebEngine.h"

#include <QEventPoint>
#include <QHash>
#include <QWebEngineView>

#include <memory>

class BrowserPage;

/// The WebEngine on Qt's browser. Each opened page gets a page object of its own, so that nothing offered to one of
/// our pages is left over for a foreign one.
class BrowserView : public QWebEngineView, public WebEngine
{
    Q_OBJECT

public:
    explicit BrowserView(QWidget *parent);
    ~BrowserView() override;

    QWidget *view() override { return this; }
    void open(const QUrl &address, const QString &script) override;
    void showText(const QString &html) override;
    void run(const QString &script, std::function<void(const QVariant &)> done) override;
    bool hasPage() const override;
    bool canGoBack() const override;
    void goBack() override { back(); }

protected:
    void childEvent(QChildEvent *event) override;
    bool eventFilter(QObject *browser, QEvent *event) override;

private:
    void look(int percent);
    BrowserPage &makePage(const QUrl &address, const QString &script);

    int progress = 0;                // of the load, in percent
    QHash<int, QEventPoint> fingers; // that the browser counts, by their numbers

    // Ends before the page does, which answers every open call as it goes: by then the asker's screen is half gone.
    std::shared_ptr<bool> life = std::make_shared<bool>();
};
