#pragma once

#include <QStringList>
#include <QWidget>

/// The letters beside a list: a finger on one, or moving along them, asks for its section.
class ListLetters : public QWidget
{
    Q_OBJECT

public:
    static constexpr int stripWidth = 22;

    explicit ListLetters(QWidget *list);
    void setLetters(const QStringList &letters);
    /// Leaves the place to the actions of a row.
    void stepAside(bool aside);

signals:
    void chosen(int section);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QRect area() const;
    void choose(QPoint at);

    QStringList letters;
    QList<int> sections; // of the letters that are shown
    bool isAside = false;
};
