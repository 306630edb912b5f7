#pragma once

#include "platform/ui/controls/Panel.h"

/// Tells the student that the daily sign-in has earned points. It covers the window until it is confirmed.
class SignedInToday : public Panel
{
    Q_OBJECT

public:
    SignedInToday();
};
