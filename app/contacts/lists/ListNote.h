#pragma once

#include "platform/ui/controls/Label.h"
#include "platform/ui/lists/ListView.h"

/// A quiet sentence after a list's last row. The empty one takes it away.
inline void setNote(ListView &list, const QString &note, int height = 44)
{
    if (note.isEmpty())
        return list.setFooter(nullptr);
    auto *label = new Label(note, {.size = theme::detail, .colour = theme::faint, .alignment = Qt::AlignCenter}, &list);
    label->resize(list.width(), height);
    list.setFooter(label);
}
