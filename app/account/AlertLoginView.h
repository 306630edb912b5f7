#pragma once

#include "platform/ui/AlertView.h"

/// Tells somebody who has no login that one is needed here, and asks whether to log in now. Show it with
/// Window::addOverlay(); close() takes it back unanswered.
class AlertLoginView : public AlertView
{
    Q_OBJECT

public:
    AlertLoginView();

signals:
    void isYesLogin(bool login);
};
