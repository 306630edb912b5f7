#include "app/common/views/ImageViewController.h"

#include "platform/ui/Layout.h"
#include "platform/ui/PictureView.h"

void ImageViewController::viewDidLoad()
{
    auto *imageView = new PictureView(this);
    imageView->setPicture(image);
    place(imageView, [this] { return rect(); });
}
