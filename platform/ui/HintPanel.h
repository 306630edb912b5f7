#pragma once

#include <QWidget>

/// A short message on a dark panel in the middle of a view. Progress blocks touches until it is taken away; the
/// others let them through and leave by themselves.
class HintPanel : public QWidget
{
    Q_OBJECT

public:
    enum class Kind { Progress, Success, Error, Text };

    struct Hint {
        QString text = {};
        Kind kind = Kind::Text;
        int below = 0; // distance from the view's middle
    };

    HintPanel(QWidget *view, const Hint &hint);

    const QString &text() const { return hint.text; }
    void leave();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    Hint hint;
    QWidget *sign = nullptr;
    QRect box;
    QRect words;
};
