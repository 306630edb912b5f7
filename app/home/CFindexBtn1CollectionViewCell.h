#pragma once

#include <QWidget>

/// The ways to homework, to practice and to the questions of other students, side by side.
class CFindexBtn1CollectionViewCell : public QWidget
{
    Q_OBJECT

public:
    enum Type { Homework = 1, PracticeAndTest = 2, QuestionAndAnswer = 3 };

    explicit CFindexBtn1CollectionViewCell(QWidget *parent = nullptr);

signals:
    void typeClicked(int type);
};
