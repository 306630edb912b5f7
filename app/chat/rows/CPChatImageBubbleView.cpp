/*
 * Sizes a picture message from the message alone, then fills it from the thumbnail cache or by a
 * fetch, with a placeholder until then. Both ways end in showPicture(), which shows the failure
 * picture for a null image. A bubble may take another message while a fetch is under way, so the
 * answer is checked against the model it was asked for.
 */
#include "app/chat/rows/CPChatImageBubbleView.h"

#include "app/chat/rows/Thumbnails.h"
#include "platform/ui/pictures/PictureView.h"

#include <cmath>

namespace {

constexpr int longerSide = 120;
constexpr int shortestSide = 40; // a strip is cut, so that something is left to see and to tap

}

CPChatImageBubbleView::CPChatImageBubbleView(QWidget *parent)
    : CPChatBaseBubbleView(parent), imageView(new PictureView(this))
{
    imageView->setFit(PictureView::Fit::Filling);
    imageView->setRadius(3);
    routeTaps(this, RouterEvent::ImageBubbleTap);
}

QSize CPChatImageBubbleView::sizeFor(const MessageModel &model)
{
    // An empty, infinite or NaN size is taken as a square, since the division below could make
    // nothing of it.
    const bool isKnown = !model.size.isEmpty() && std::isfinite(model.size.width() * model.size.height());
    const QSizeF shape = isKnown ? model.size : QSizeF(1, 1);
    // 800 by 400 becomes 120 by 60. 1200 by 100 becomes 120 by 10, which the next line raises to
    // 120 by 40.
    const QSizeF fitted = shape / std::max(shape.width(), shape.height()) * longerSide;
    return around(fitted.toSize().expandedTo({shortestSide, shortestSide}));
}

void CPChatImageBubbleView::setModel(const MessageModelPtr &next)
{
    const bool isSame = next == model;
    CPChatBaseBubbleView::setModel(next);
    imageView->setGeometry(contentFrame());
    // The same model set again keeps the picture it has. Without one it goes on, to pick up a
    // thumbnail that has come since.
    if (isSame && !imageView->picture().isNull())
        return;
    const CPChatImage thumbnail = model->thumbnail();
    if (const QImage known = thumbnails::cached(thumbnail.localPath); !known.isNull())
        return showPicture(known);
    if (!isSame)
        imageView->setPicture("imageDownloading");
    using enum CPAttachmentDownloadStatus;
    // While the download is running or waiting nothing is fetched; a later setModel() with the
    // same model tries again.
    if (thumbnail.attachmentDownloadStatus == Downloading || thumbnail.attachmentDownloadStatus == Pending)
        return;
    thumbnails::fetch(thumbnail.localPath, this, [=, this](const QImage &picture) {
        if (model == next && imageView->picture().isNull())
            showPicture(picture);
    });
}

void CPChatImageBubbleView::showPicture(const QImage &picture)
{
    if (picture.isNull())
        return imageView->setPicture("imageDownloadFail");
    imageView->setPicture(QPixmap::fromImage(picture));
}
