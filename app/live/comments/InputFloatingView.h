#pragma once

#include <QWidget>

class Button;
class TextArea;

/// The row along the bottom edge of the live player: the switch for bullet comments, a text field that grows with its
/// text and takes no emoji, a send button and a share button. It rides above a keyboard on the screen.
class InputFloatingView : public QWidget
{
    Q_OBJECT

public:
    static constexpr int defaultHeight = 46;

    explicit InputFloatingView(QWidget *parent);

    void setMaxTextInputViewHeight(int height) { maxTextInputViewHeight = std::min(height, highestField); }

    TextArea *const inputTextView;

    bool eventFilter(QObject *field, QEvent *event) override;

signals:
    void inputTextViewWillBeginEditing();
    void didSendText(const QString &text);
    void didStyleChangeToRecord(bool bulletsOff);
    void sharePressed();

private:
    static constexpr int lowestField = 36, highestField = 200;

    void setupField();
    void toggleBullets();
    void send();
    void textViewDidChange();
    void arrange();

    Button *styleChangeButton;
    Button *sendButton;
    Button *shareButton;
    int maxTextInputViewHeight = highestField;
    bool bulletsOff = false;
};
