#pragma once

#include "app/common/views/CPRemarkImageView.h"

#include <functional>

class Button;

/// A member's head, which has a badge to delete it while it is being edited.
class ContactView : public CPRemarkImageView
{
    Q_OBJECT

public:
    explicit ContactView(QWidget *parent);

    void setEditing(bool editing);

    std::function<void(int index)> deleteContact;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    Button *const deleteButton;
};
