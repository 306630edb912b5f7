#pragma once

#include "platform/ui/controls/Button.h"

#include <QTimer>

/// Hold to talk, with a finger or with Space; Escape drops what was said. Every touch that went down ends once: inside,
/// or outside, which is also how it ends when the button is hidden or disabled, loses the window under the finger, or
/// can no longer be seen.
class RecordButton : public Button
{
    Q_OBJECT

public:
    explicit RecordButton(QWidget *parent);

    /// Ends the touch where it is, when something comes in between that the student has not done.
    void endTouch() { release(isDown()); }
    /// Forgets the touch without a word.
    void letGo();

signals:
    void touchDown();
    void dragged(bool inside);
    void touchUp(bool inside);

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;

private:
    void press();
    void moveTo(bool inside);
    void release(bool inside);
    void setInside(bool inside);

    bool held = false;
    QTimer keyUp;
};
