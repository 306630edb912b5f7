#pragma once

#include <QWidget>

#include <functional>

struct ButtonLook;
class Panel;

/// The alerts of one-to-one tutoring: a picture, a short text and one or two buttons over a dimmed window. Only a
/// button closes one, and then it deletes itself.
class AlertBalanceView : public QWidget
{
    Q_OBJECT

public:
    enum class Type { Notice = 0, Confirmation = 1, BalanceTooLow = 3, FirstOrder, NotOpen, Upgrade };

    AlertBalanceView(Type styleType, const QString &content);

    /// Over the window, for no longer than the opener is there.
    void showInView(QWidget *opener);
    void dismissFloatView();

    std::function<void()> confirmButtonTapAction, cancleButtonTapAction;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    using Frame = std::function<QRect(int panelWidth, int panelHeight)>;

    void createBalanceUI();
    void createFirstOrderUI();
    void createWaitOTO();
    void createUpdateOTO();
    void createBtn(const QString &title, const ButtonLook &look, const std::function<void()> &action, Frame frame);
    void addCloseButton(const QString &picture);
    void addText(Frame frame);
    void put(QWidget *view, Frame frame);
    void answer(std::function<void()> action);

    Type styleType;
    QString contentStr;
    Panel *childView;
    double dimming = 1;
};
