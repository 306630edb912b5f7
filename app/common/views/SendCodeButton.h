#pragma once

#include "platform/ui/Button.h"

#include <QTimer>

/// Asks for a code to be sent to the student. Once one is on its way, it counts down until the next may be asked for.
class SendCodeButton : public Button
{
    Q_OBJECT

public:
    explicit SendCodeButton(QWidget *parent, std::chrono::milliseconds second = std::chrono::seconds(1));

    void countTime();

private:
    void showLeft(int seconds);

    QTimer timer;
    int left = 0;
};
