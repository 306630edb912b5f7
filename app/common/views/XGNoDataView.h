#pragma once

#include <QWidget>

#include <functional>

class Label;

/// Stands in an empty list, as ListView::setEmptyView() shows it: a picture and a friendly sentence.
class XGNoDataView : public QWidget
{
    Q_OBJECT

public:
    enum class Kind { Asks, Collection, Wrong, Practice, Homework, Answers, Downloads, WrongSmiling };

    explicit XGNoDataView(Kind kind);
    XGNoDataView(const QString &icon_name, const QString &msg);
    /// For a list that could not be loaded, with a button to try again. Without a reason it has words of its own.
    static XGNoDataView *retrying(std::function<void()> retry, const QString &reason = {});

    /// Fills a screen that has no list, and belongs to it from then on.
    void cover(QWidget *screen);

private:
    Label *message;
};
