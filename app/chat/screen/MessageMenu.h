#pragma once

#include <QWidget>

#include <functional>

/// The dark strip of choices that points at a bubble. A choice, a touch beside it, the wheel or a key puts it away.
class MessageMenu : public QWidget
{
public:
    struct Item {
        QString title;
        std::function<void()> chosen;
    };

    /// It points at what can be seen of the bubble, and goes with its owner.
    static MessageMenu *show(const QList<Item> &items, const QWidget &bubble, const QWidget &within, QObject *owner);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override { close(); }
    void wheelEvent(QWheelEvent *) override { close(); }
    void keyPressEvent(QKeyEvent *event) override;

private:
    MessageMenu(const QList<Item> &items, QRect target, QRect room);

    QRect strip;
    QPolygon tip;
};
