#pragma once

#include <QStringList>
#include <QWidget>

class Button;

/// One choice of a few that stand side by side.
class SegmentedControl : public QWidget
{
    Q_OBJECT

public:
    SegmentedControl(const QStringList &items, QWidget *parent);

    int selected() const { return current; }
    void select(int item);

signals:
    /// The student chose another item.
    void changed(int item);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QList<Button *> buttons;
    int current = 0;
};
