#pragma once

#include <QVariantAnimation>
#include <QVariantMap>
#include <QWidget>

#include <functional>

class Panel;

/// A start notice: a picture on a card that drops into the window. A tap on the picture or on the cross sends the card
/// out again; a tap beside it does nothing.
class NoticeView : public QWidget
{
    Q_OBJECT

public:
    /// Lays the notice over the window, for as long as its owner lives.
    static void showInView(const QVariantMap &notice, QObject *owner, std::function<void()> tapped);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    NoticeView(const QVariantMap &notice, std::function<void()> tapped);
    void dismissFloatView();
    void slideCard(double to, int milliseconds);
    void arrange();

    Panel *card;
    QVariantAnimation movement;
    double way = 0; // of the card: 0 above the window, 1 in its place, 2 below the window
};
