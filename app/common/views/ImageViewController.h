/*
 * Keeps the pixmap from construction until viewDidLoad() makes the view that shows it.
 */
#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QPixmap>

/// One picture as a screen.
class ImageViewController : public ViewController
{
    Q_OBJECT

public:
    explicit ImageViewController(const QPixmap &image) : image(image) {}

    void viewDidLoad() override;

private:
    QPixmap image;
};
