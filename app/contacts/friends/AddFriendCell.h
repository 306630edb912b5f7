#pragma once

#include "app/common/views/BaseTableViewCell.h"

#include <functional>

class Button;

/// Somebody who was found, with the button that asks them to be a friend.
class AddFriendCell : public QWidget
{
    Q_OBJECT

public:
    explicit AddFriendCell(QWidget *parent);

    BaseTableViewCell *const person;
    std::function<void()> clickbtn;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    Button *const addLabel;
};
