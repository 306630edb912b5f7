#pragma once

#include "platform/ui/scrolling/Scroller.h"

#include <QStringList>

class FocusRing;

/// A wheel of texts that turns under a finger and rests with one of them in the middle.
class Wheel : public Scroller
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 36;

    explicit Wheel(const QStringList &rows, QWidget *parent = nullptr);

    int selected() const { return current; }
    void select(int row, bool animated = false);
    bool scrollByKey(int key) override;

protected:
    void arrange() override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QStringList rows;
    FocusRing *ring;
    int current = 0;
};
