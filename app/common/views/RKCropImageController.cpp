/*
 * Shows a photo for cropping, with a button to cancel and one to accept. Accepting cuts the
 * visible part out of the photo, emits it and then dismisses; cancelling dismisses without a
 * signal. cropImage() asks drawView, so it needs viewDidLoad() to have run.
 */
#include "app/common/views/RKCropImageController.h"

#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/ZoomView.h"

RKCropImageController::RKCropImageController(const QImage &photo, CropShape shape) : photo(photo), shape(shape)
{
    setBackground(Qt::black);
}

void RKCropImageController::viewDidLoad()
{
    drawView = new CropView(photo, shape);
    auto *scrollView = new ZoomView(drawView, this);
    scrollView->setLargest(5);
    if (shape == CropShape::Square)
        scrollView->covered = [this] { return drawView->square(); };
    place(scrollView, [=, this] {
        const QRect area = AdapterModel::myRectWithX(20, 64, 280, 376).toRect();
        if (scrollView->isLongIn(area.size()))
            return area;
        // In an area of 280 by 376, a photo of 1600 by 1200 gets 280 by 210. One of 5000 by 10
        // would come out 0 high, hence the least size of 1.
        QRect frame({}, photo.size().scaled(area.size(), Qt::KeepAspectRatio).expandedTo({1, 1}));
        frame.moveCenter(area.center());
        return frame;
    });

    auto *cancel = new Button(text("cancel"), {.fill = theme::clear, .size = 16}, this);
    connect(cancel, &Button::clicked, this, [this] { dismiss(); });
    place(cancel, {20, 490, 80, 44});
    auto *save = new Button(text("ok"), {.size = 16}, this);
    connect(save, &Button::clicked, this, [this] {
        emit cropImageViewControllerDidFinished(cropImage());
        dismiss();
    });
    place(save, {220, 490, 80, 44});
}

QImage RKCropImageController::cropImage() const
{
    const QRectF part = drawView->visibleRect();
    // The visible part is in fractions of the photo: x 0.25 of 1600 pixels is 400.
    const QRectF pixels(part.x() * photo.width(), part.y() * photo.height(), part.width() * photo.width(),
                        part.height() * photo.height());
    // Aligning rounds outwards and may pass the edge, where copy() would add blank pixels.
    return photo.copy(pixels.toAlignedRect() & photo.rect());
}
