#pragma once

#include "platform/ui/screens/AlertView.h"

class Window;

/// Tells somebody who has no login that one is needed here, and asks whether to log in now. It stands upright in a
/// window that is turned to landscape too, and is gone once it is answered.
class AlertLoginView : public AlertView
{
    Q_OBJECT

public:
    AlertLoginView();

    /// The window owns it from then on.
    void showInView(Window &window);

    /// Takes it back unanswered.
    void dismissFloatView() { close(); }

signals:
    void isYesLogin(bool login);
};
