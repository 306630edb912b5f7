#pragma once

#include "platform/ui/controls/Panel.h"

#include <QVariantAnimation>

class ZCTradeInputView;
class ZCTradeKeyboard;

/// The overlay in which a student enters the six digits of the pay password, on its pad or on the machine's keys.
class ZCTradeView : public Panel
{
    Q_OBJECT

public:
    using Finish = std::function<void(const QString &password)>;

    /// An entry that is given up, after the prompt has asked, is not reported. finish() may open the next one.
    static void ask(const QString &title, const QString &cancelPrompt, QObject *owner, Finish finish);
    /// Asks for a new password until two entries in a row are the same. Giving up forgets the first of them.
    static void askForNew(const QString &cancelPrompt, QObject *owner, Finish finish);

protected:
    void resizeEvent(QResizeEvent *) override { arrange(); }
    void keyPressEvent(QKeyEvent *event) override;

private:
    ZCTradeView(const QString &title, const QString &cancelPrompt, Finish finish);

    void showKeyboard();
    void hidenKeyboard(std::function<void()> done = {});
    void slide(bool up, std::function<void()> done);
    void cancle();
    void arrange();

    QString cancelPrompt;
    ZCTradeKeyboard *keyboard;
    ZCTradeInputView *inputView;
    bool keyboardShow = false;
    double raised = 0; // how far the pad is up
    QVariantAnimation movement;
    std::function<void()> arrived;
};
