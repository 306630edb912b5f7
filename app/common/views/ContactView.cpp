/*
 * Adds a delete badge to the upper right corner of a head. It stays hidden until editing is
 * switched on, and a tap passes the view's index to the callback, if one is set.
 */
#include "app/common/views/ContactView.h"

#include "platform/ui/controls/Button.h"

namespace {

constexpr int badgeSide = 28;

}

ContactView::ContactView(QWidget *parent) : CPRemarkImageView(parent), deleteButton(new Button({}, plainButton, this))
{
    deleteButton->setPicture("group_invitee_delete", {badgeSide, badgeSide});
    deleteButton->hide();
    connect(deleteButton, &Button::clicked, this, [this] {
        if (deleteContact)
            deleteContact(index);
    });
}

void ContactView::setEditing(bool editing) { deleteButton->setVisible(editing); }

void ContactView::resizeEvent(QResizeEvent *event)
{
    CPRemarkImageView::resizeEvent(event);
    // In a view 60 wide the badge begins at 35, so its last 3 points lie beyond the edge.
    deleteButton->setGeometry(width() - badgeSide + 3, 0, badgeSide, badgeSide);
}
