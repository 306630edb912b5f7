#pragma once

#include "platform/ui/lists/ListView.h"
#include "platform/ui/scrolling/Kinetic.h"

class Button;

/// One row of a list: the ground under its cell, its touch, and the actions that a swipe uncovers.
class ListRow : public QWidget
{
    Q_OBJECT

public:
    ListRow(ListView *list, int kind);

    void setLook(const ListView::Look &look);

    /// Room at the row's end that is not the cell's.
    void setMargin(int width);

    void showActions(const QList<ListView::RowAction> &actions);
    /// Whether its actions can be tapped, are these, and lie at a point of the list.
    bool isOpen() const;
    bool offers(const QList<ListView::RowAction> &actions) const;
    bool hasActionAt(QPoint at) const;

    Kinetic *shift() const { return swipe; } // how far the cell has moved off its actions; null without any
    void uncover();                          // for the keys, which the first action gets
    void close(bool animated);

    const int kind;
    int place = -1; // in the list's layout; -1 while the row waits for use
    ListIndex index;
    QString id; // of what it stands for
    QWidget *cell = nullptr;

signals:
    void tapped();
    /// Whether anything of the actions is seen.
    void uncovered(bool isUncovered);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void arrange();
    int actionsStart() const;
    int actionsWidth() const;

    ListView::Look look;
    QList<Button *> actions;
    Kinetic *swipe = nullptr;
    QTimer highlight; // waits: a touch that becomes a drag shows nothing
    int margin = 0;
    bool down = false;
    bool isUncovered = false;
    bool isClosed = true; // or on its way there
};
