#pragma once

#include "app/common/views/CropView.h"
#include "platform/ui/screens/ViewController.h"

#include <QImage>

/// Lets a student cut a part out of a photo. Present it; it closes itself.
class RKCropImageController : public ViewController
{
    Q_OBJECT

public:
    explicit RKCropImageController(const QImage &photo, CropShape shape = CropShape::Free);

    void viewDidLoad() override;

signals:
    /// The student has cut the photo. Leaving it as it is is not reported.
    void cropImageViewControllerDidFinished(const QImage &cropped);

private:
    QImage cropImage() const;

    QImage photo;
    CropShape shape;
    CropView *drawView = nullptr;
};
