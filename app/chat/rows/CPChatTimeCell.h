/*
 * Styles a Label as a chat row of its own, faint and centred, with a constant height.
 */
#pragma once

#include "platform/ui/controls/Label.h"

/// The time between the messages.
class CPChatTimeCell : public Label
{
public:
    static constexpr int rowHeight = 40;

    explicit CPChatTimeCell(QWidget *parent)
        : Label({}, {.size = 14, .colour = theme::faint, .alignment = Qt::AlignCenter}, parent)
    {
    }
};
