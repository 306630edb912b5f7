#pragma once

#include "platform/ui/controls/Button.h"

#include <QVariantAnimation>

/// The round button that starts and ends a recording: a red disc in a white ring, which fades under a finger and
/// becomes a small green square while it records, that is, while it is checked.
class KSHCaptureButton : public Button
{
    Q_OBJECT

public:
    explicit KSHCaptureButton(QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void animate(QVariantAnimation &animation, double to, int milliseconds);

    QVariantAnimation fade;  // 1 while the disc is seen
    QVariantAnimation shape; // 1 while it is a square
};
