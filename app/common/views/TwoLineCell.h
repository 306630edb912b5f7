#pragma once

#include <QWidget>

class Label;

/// A row that leads on: a title, and a few small facts below it.
class TwoLineCell : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 66;

    explicit TwoLineCell(QWidget *parent);

    /// Empty facts are left out.
    void fill(const QString &title, QStringList facts);

private:
    Label *titleLabel;
    Label *factsLabel;
};
