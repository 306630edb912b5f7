#pragma once

#include "platform/ui/ViewController.h"

#include <QImage>

class CropView;

/// Lets a student cut a part out of a photo. Present it; it closes itself.
class RKCropImageController : public ViewController
{
    Q_OBJECT

public:
    explicit RKCropImageController(const QImage &photo);

    void viewDidLoad() override;

signals:
    /// The student has cut the photo. Leaving it as it is is not reported.
    void cropImageViewControllerDidFinished(const QImage &cropped);

private:
    QImage cropImage() const;

    QImage photo;
    CropView *drawView = nullptr;
};
