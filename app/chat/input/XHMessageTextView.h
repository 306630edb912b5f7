#pragma once

#include "platform/ui/controls/TextArea.h"

/// The field of an input bar: Return sends, and breaks the line only with Shift. It tells how high its text would like
/// it.
class XHMessageTextView : public TextArea
{
    Q_OBJECT

public:
    static constexpr int lowest = 36;

    XHMessageTextView(const QString &placeholder, QWidget *parent);

    /// For the text at the present width. Beyond some lines the text scrolls.
    int wantedHeight() const;

signals:
    /// Not while an input method composes: that Return is its own.
    void returnPressed();
    /// By a finger, or by the machine's keys at each key that writes.
    void touched();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
};
