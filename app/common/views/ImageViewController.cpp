/*
 * Puts the picture into a single view that takes the controller's whole rect().
 */
#include "app/common/views/ImageViewController.h"

#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

void ImageViewController::viewDidLoad()
{
    auto *imageView = new PictureView(this);
    imageView->setPicture(image);
    place(imageView, [this] { return rect(); });
}
