#pragma once

#include "app/homework/question/HomeworkState.h"

#include <QWidget>

#include <functional>

class Button;
class Label;

/// The card of one homework: what it is, how far it has come, and what the student can do with it.
class HomeWorkListViewCell : public QWidget
{
    Q_OBJECT

public:
    explicit HomeWorkListViewCell(QWidget *parent);

    void setupCell(const CommonModel &homework);

    std::function<void()> homeworkButtonTapAction;
    std::function<void()> downLoadButtonTapAction;

private:
    Label *paperTitleLabel;
    Label *nameLabel; // of the teacher, and the state
    Label *startTimeLabel;
    Label *submitTimeLabel;
    Button *stateBtn;
    Button *downLoadBtn;
};
