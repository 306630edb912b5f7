#pragma once

#include "platform/ui/controls/Panel.h"

/// Asks a student who leaves a homework whether to save the answers as a draft. There is no way around the question.
class LeavePanel : public Panel
{
    Q_OBJECT

public:
    LeavePanel();

signals:
    void gaveUp();
    void wantsDraft();
};
