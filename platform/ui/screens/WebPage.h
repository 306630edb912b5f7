#pragma once

#include "platform/ui/screens/WebEngine.h"

#include <QElapsedTimer>
#include <QJsonArray>
#include <QMap>
#include <QPointer>
#include <QUrl>
#include <QVariant>
#include <QWidget>

#include <functional>
#include <memory>

/// A web page inside a screen. A page of our own may call functions that the screen offers, and so may one of the
/// service, until it leaves its host; a foreign page gets none of them.
class WebPage : public QWidget
{
    Q_OBJECT

public:
    explicit WebPage(QWidget *parent = nullptr);
    ~WebPage() override;

    /// A web address (http or https only). Whatever a page fetches goes over https, unless the configuration allows
    /// plain http for its host.
    void load(const QString &address);

    /// A page of our own, from resources/pages/. What it links to beside it is found there too; a picture in the
    /// application's folders has the address "picture:" and its path.
    void loadTemplate(const QString &name);

    /// A text with HTML in it that came from the service: a foreign page without an address.
    void showText(const QString &html);

    /// Functions that the page can call by name. They exist before the page's own script runs; offer them before
    /// loading the page.
    void offer(const QString &name, std::function<void(const QJsonArray &arguments)> function);

    /// Calls a function of the page; the arguments are passed as values, never as script. While the page loads, the
    /// call waits for it. A page that fails answers with an invalid value.
    void call(const QString &function, const QJsonArray &arguments, std::function<void(const QVariant &)> done = {});

    /// Asked before the page goes to another address; the answer no keeps it where it is. Pages of our own report
    /// this way too.
    std::function<bool(const QString &address)> mayOpen;

    /// Lets the student choose the photo that a page has a field for, and answers it as a JPEG.
    std::function<void(QObject *asker, std::function<void(const QByteArray &jpeg)> chosen)> choosePhoto;

    /// In the page's own place it says why there is none, with a button that helps.
    bool hasNotice() const { return notice; }

    bool canGoBack() const;
    void goBack();

    /// Pauses what plays in the page, as happens by itself when another screen or a call covers it.
    void stopVideo();

signals:
    void started();
    /// What there is to read is seen. The last picture may be long in coming, or never come.
    void readable();
    void loaded(bool success);
    /// Nothing new comes, and nothing has failed: the page that is there stays.
    void stopped();
    void titleChanged(const QString &title);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    struct Call {
        QString script;
        std::function<void(const QVariant &)> done;
    };

    void open(const std::function<void(WebEngine &)> &page);
    void finish(bool success);
    void endWaiting();
    void showFailure();
    void showInstead(const QString &message, const QString &button, const std::function<void()> &tapped);
    void ask(const WebEngine::Question &question);
    void offerFile(const QUrl &address, const QString &kind);
    bool takeTap();
    QString functionsScript() const;

    std::unique_ptr<WebEngine> engine; // made with the first page
    QMap<QString, std::function<void(const QJsonArray &)>> functions;
    QList<Call> waiting;
    std::function<void(WebEngine &)> lastPage; // to load it again
    QWidget *notice = nullptr;
    bool loading = false;
    QPointer<QObject> openQuestion;
    QElapsedTimer lastTap;
    int questions = 0; // since then
    bool hasHadEnough = false;
};
