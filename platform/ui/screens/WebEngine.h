#pragma once

#include <QJsonArray>
#include <QString>
#include <QUrl>
#include <QVariant>

#include <functional>

class QWidget;

/// The browser behind a WebPage. It stands in a module of its own that is loaded with the first page: linked to the
/// program, it would more than double the time until the first window is seen.
class WebEngine
{
public:
    /// The file behind the path of a "picture:" address; empty when pages may not have it.
    using PictureFile = QString (*)(const QString &path);

    /// The address that is fetched in place of the one that a page asks for.
    using Secured = QUrl (*)(QUrl address);

    /// What a page asks the student by its function alert(), confirm() or prompt(), or a "photo" for a field that takes
    /// a file: a JPEG in Base64. It stands still until agreed is called, or dropped, which refuses.
    struct Question {
        QUrl site; // the page's or frame's that asks; empty when it has no address
        QString function;
        QString message;
        QString suggestion = {}; // for the text that prompt() wants
        std::function<void(const QString &text)> agreed;
        const QObject *asker = nullptr; // ends when nobody waits for the answer any more
    };

    /// Null, with a line in the log, when the module cannot be loaded.
    static WebEngine *make(QWidget *parent);

    /// What pages have kept of who has looked so far is for nobody else.
    static void forgetVisitor();

    virtual ~WebEngine() = default;

    virtual QWidget *view() = 0;

    /// The script runs before the page's own, and only for as long as the page stays at this address's host.
    virtual void open(const QUrl &address, const QString &script) = 0;
    virtual void showText(const QString &html) = 0;
    virtual void run(const QString &script, std::function<void(const QVariant &)> done) = 0;
    virtual bool hasPage() const = 0; // once the first one has come
    virtual bool canGoBack() const = 0;
    virtual void goBack() = 0;

    std::function<void()> started;
    std::function<void()> readable; // while it still loads
    std::function<void(bool success)> loaded;
    std::function<void()> stopped; // in place of loaded: the link was tapped again, led to a file, or may not be opened
    std::function<void(const QString &title)> titled;
    std::function<void(const QString &function, const QJsonArray &arguments)> called;
    std::function<bool(const QUrl &address)> mayOpen;
    std::function<void()> tapped; // by the student, somewhere in the page
    std::function<void(const Question &question)> asked;
    std::function<void(const QUrl &address, const QString &kind)> foundFile; // that no page shows, such as a "pdf"
    std::function<void()> crashed;
};
