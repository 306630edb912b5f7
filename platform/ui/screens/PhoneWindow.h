#pragma once

#include <QTimer>
#include <QWidget>

/// A window with a phone in its middle, that comes to terms with the desktop about its size when the phone turns. The
/// window has whatever size the desktop gives it; around a phone that doesn't fill it lies a quiet ground.
class PhoneWindow : public QWidget
{
    Q_OBJECT

public:
    explicit PhoneWindow(QSize size);

    /// That of a middling phone, or what a small or scaled desktop has room for.
    static QSize usualSize();

    /// Where the phone stands, for what lies on the window itself.
    QRect phone() const;

    /// Turns the phone to landscape for a full-screen player, and back, and the window with it if the phone fills it.
    void setLandscape(bool landscape);
    bool isLandscape() const { return landscape; }

protected:
    /// The phone stands elsewhere, or has another size.
    virtual void arrange() = 0;

    void changeEvent(QEvent *event) override;
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRect phoneFor(bool onItsSide) const;
    bool isUpright() const;
    bool turnsAlong() const;
    QSize sizeFor(bool onItsSide) const;
    bool isLeftBehind() const;
    QSize least() const;
    void catchUp();
    void takeSize();
    void lookAtAnswer();
    void watchScreens();
    void followScale();

    QRect upright; // where the window stood before it turned
    bool landscape = false;
    bool wantsLandscape = false; // differs while a minimised window waits with turning back
    bool hasTurned = false;      // the window, with the phone; a desktop may give it the height of then once more
    double scale = devicePixelRatioF();
    QTimer answer; // of the desktop, to a wish for another size
    QTimer rest;   // of a window that was given one
};
