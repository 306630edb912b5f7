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
        int below = 0;      // distance from the view's middle
        QString icon = {};  // a picture in place of the kind's own
        int stays = 0;      // milliseconds; 0: long enough to read
        bool dims = false;  // the view around the panel
        bool blocks = true; // of progress
    };

    HintPanel(QWidget *view, const Hint &hint);

    /// Hints on one view, else on the window. Those with a picture leave after a moment, the last one when it is told.
    static void show(const QString &text, const QString &icon, QWidget *view);
    static void showError(const QString &text, QWidget *view) { show(text, "error", view); }
    static void showSuccess(const QString &text, QWidget *view) { show(text, "success", view); }
    [[nodiscard]] static HintPanel *showMessag(const QString &text, QWidget *view);

    const QString &text() const { return hint.text; }
    const QRect &panel() const { return box; }
    void leave();

    /// Progress that is not seen still blocks.
    void setSeen(bool seen);

signals:
    void left();  // it may still be fading
    void moved(); // to another view

protected:
    void changeEvent(QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    Hint hint;
    QWidget *sign = nullptr;
    QRect box;
    QRect words;
    bool seen = true;
    bool leaving = false;
};
