#pragma once

#include "platform/ui/controls/TextArea.h"

/// The field of an input bar: Return sends, and breaks the line only with Shift. It tells how high its text would like
/// it.
class XHMessageTextView : public TextArea
{
    Q_OBJECT

public:
    static constexpr int lowest = 36, highest = 200;

    XHMessageTextView(const QString &placeholder, QWidget *parent);

    /// For the text at the present width, within lowest and the maximum.
    int wantedHeight() const;
    void setMaxHeight(int height) { maxHeight = std::min(height, highest); }

signals:
    /// Not while an input method composes: that Return is its own.
    void returnPressed();
    void beganEditing();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;

private:
    int maxHeight = highest;
};
