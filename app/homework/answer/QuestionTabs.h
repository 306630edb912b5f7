#pragma once

#include "platform/ui/scrolling/ScrollView.h"

class Button;

/// The numbers of a homework's questions in a strip. The current one stays in its middle.
class QuestionTabs : public ScrollView
{
    Q_OBJECT

public:
    QuestionTabs(int count, QWidget *parent);

    void setCurrent(int index);

signals:
    void tapped(int index);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void centre(bool animated);

    QList<Button *> labelArray;
    int current = 0;
};
