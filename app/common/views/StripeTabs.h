#pragma once

#include <QWidget>

class Button;

/// Titles side by side above a list, with a stripe under the chosen one.
class StripeTabs : public QWidget
{
    Q_OBJECT

public:
    static constexpr int usualHeight = 44;

    StripeTabs(const QStringList &titles, QWidget *parent);

    int selected() const { return current; }
    void select(int tab);

signals:
    /// The student chose another tab.
    void changed(int tab);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QList<Button *> buttons;
    int current = 0;
};
