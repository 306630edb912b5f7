#pragma once

#include <QObject>
#include <QPointer>

class QInputMethodEvent;
class QKeyEvent;
class QWidget;
class Window;

/// Decides who gets a window's keys: only what a finger could touch, never what is covered or leaving.
///
/// They belong to the uppermost overlay, else to the screen in front; within it to the view that had them last (at
/// first the one that viewDidLoad() gave the focus), else to the overlay or screen itself. A button has them only when
/// the Tab key has led there.
///
/// What an input method composes belongs to the field in which it has begun. Each touch ends it there before any view
/// hears of the touch, which may read the field.
class Keyboard : public QObject
{
public:
    explicit Keyboard(Window *window);

    /// Gives the keys to whom they belong, after a change of what is seen.
    void settle();

    /// After the Tab key, and when the view that had the keys has gone.
    void moveOn(bool next);

    /// A key that nobody wanted: an arrow or a page key scrolls what is in front.
    void scroll(QKeyEvent *event) const;

    /// Whether an overlay, a hint that blocks or a dialog keeps the screens from the student. A notice leaves them
    /// free.
    bool areScreensCovered() const;

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    QWidget *front() const;
    void endComposition();
    bool mayCompose(QWidget &view, const QInputMethodEvent &event);
    void handOn(QEvent *event);

    Window *window;
    QPointer<const QWidget> ended; // the field that has ended the typing: the Tab key goes on from there
    QPointer<QWidget> composing;   // the field with a text that an input method has not finished
};
