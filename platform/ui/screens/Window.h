#pragma once

#include "platform/ui/screens/PhoneWindow.h"

#include <functional>
#include <memory>

class Keyboard;
class ViewController;

/// The window, and in its middle the phone: one root screen, screens presented over it, and overlays over everything.
/// They are laid out in points of a 320 x 568 design and scaled to the phone's size.
class Window : public PhoneWindow
{
    Q_OBJECT

public:
    explicit Window(QSize size = usualSize());

    /// The window that the application shows; screens, hints and alerts appear on it.
    static Window *key();

    /// Starts afresh: the screens so far leave, with every overlay and progress hint, and the window stands upright.
    void setRoot(ViewController *screen);
    ViewController *root() const;

    /// The screen that the student sees: the last one presented, else the root.
    ViewController *top() const;

    /// Slides a screen up over the others.
    void present(ViewController *screen, bool animated = true);

    /// Takes away what was presented over a screen; when that is nothing, the screen itself.
    void dismiss(ViewController *screen, bool animated = true, std::function<void()> done = {});

    /// Lays a view over every screen, as a notice or a payment sheet does. It covers the phone until it is closed,
    /// at the latest when its owner is deleted or the owner's screen is removed. If that screen is not seen, the view
    /// waits until it is.
    void addOverlay(QWidget *view, QObject *owner);

    /// For what leads the student away from anything, as a notice does, once it has led him there. What a screen shows
    /// over itself, another screen or an overlay, waits with it until it is seen again.
    void leadElsewhere();

    /// A choice of files is a window of its own, behind which nothing in this one can be touched. It may wait for a
    /// warning or a menu of its own, and must not go before that.
    static void closeDialogs();

    /// Whether nothing leads away from what is seen: it was shown over everything, as a call is.
    bool isHeld() const;

    /// Who gets the keys is the keyboard's to say.
    Keyboard &keyboard() const { return *keys; }

signals:
    void resized();
    void rootLeaving();

    void ledElsewhere();

protected:
    void arrange() override;
    void keyPressEvent(QKeyEvent *event) override;
    bool focusNextPrevChild(bool next) override;

private:
    QList<ViewController *> leavingFor(const ViewController *screen) const;
    void letWait(ViewController *screen);
    void putOverlay(QWidget *view, QWidget *place);

    QWidget *stage;
    Keyboard *keys;
    QList<ViewController *> screens; // the root, then what was presented over it
    // Until their presenters are seen again; shared with what listens to those, also while the window is deleted.
    const std::shared_ptr<QList<ViewController *>> waiting = std::make_shared<QList<ViewController *>>();
};
