#pragma once

#include <QJsonArray>
#include <QWidget>

#include <functional>

/// A web page inside a screen. A page of our own may call functions that the screen offers;
/// a foreign page gets none of them.
class WebPage : public QWidget
{
    Q_OBJECT

public:
    explicit WebPage(QWidget *parent = nullptr);

    /// A web address (http or https only).
    void load(const QString &address);

    /// A page of our own, from resources/pages/.
    void loadTemplate(const QString &name);

    /// Functions that our own page can call by name. They exist before the page's own script runs.
    void offer(const QString &name, std::function<void(const QJsonArray &arguments)> function);

    /// Calls a function of the page; the arguments are passed as values, never as script.
    void call(const QString &function, const QJsonArray &arguments, std::function<void(const QVariant &)> done = {});

    bool canGoBack() const;
    void goBack();

signals:
    void loaded(bool success);
    void titleChanged(const QString &title);
};
