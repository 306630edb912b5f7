#pragma once

#include "app/session/ApplyEntity.h"

#include <QWidget>

#include <functional>

class Button;
class Label;
class PictureView;
struct ButtonLook;

/// One request: who asks and what they wrote, with the buttons to answer it or the answer that was given.
class ApplyFriendCell : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 80;

    explicit ApplyFriendCell(QWidget *parent);

    void fill(const ApplyEntity &request);

    std::function<void(ApplyEntity::Answer)> answered;

protected:
    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    Button *answerButton(const char *title, const ButtonLook &look, ApplyEntity::Answer answer);
    void showfeedback(qint64 answer);
    void arrange();

    PictureView *const pic;
    Label *const name;
    Label *const message;
    Label *const feedbacklabel;
    Button *const refuseButton;
    Button *const addButton;
};
