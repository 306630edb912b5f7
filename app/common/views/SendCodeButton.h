#pragma once

#include "platform/ui/controls/Button.h"

#include <QTimer>

/// Asks for a code to be sent to the student. Once one is on its way, it counts down until the next may be asked for.
class SendCodeButton : public Button
{
    Q_OBJECT

public:
    explicit SendCodeButton(QWidget *parent, std::chrono::milliseconds second = std::chrono::seconds(1));

    /// The seconds that are left stand in the wording.
    void countTime(const QString &wording = "(%1秒)");

private:
    void showLeft(int seconds);

    QTimer timer;
    QString wording;
    int left = 0;
};
