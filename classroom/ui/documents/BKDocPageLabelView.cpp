/*
 * Shows the kept annotations of a page from a cached picture. Changes that cannot be painted on
 * top drop the picture through drawPage, and paintEvent makes it again, so several such changes
 * before one paint cost only one redraw. The set of drawn ids tells which annotations the picture
 * already holds.
 */
#include "classroom/ui/documents/BKDocPageLabelView.h"

#include <QPainter>

void BKDocPageLabelView::drawPage(BKDocPagePtr page)
{
    docPage = std::move(page);
    cacheImage = {};
    update();
}

void BKDocPageLabelView::drawSingleAnno(const BKAnnoBase &anno)
{
    // Old paint cannot be taken off the picture, so an annotation that comes again under the same
    // id needs a new one.
    if (cacheImage.isNull() || drawn.contains(anno.annoID))
        return drawPage(docPage);
    QPainter painter(&cacheImage);
    mapping.paint(painter, anno);
    drawn.insert(anno.annoID);
    update();
}

void BKDocPageLabelView::leaveOut(const BKAnnoBase *stroke)
{
    leftOut = stroke ? std::optional(stroke->annoID) : std::nullopt;
    if (stroke && drawn.contains(stroke->annoID))
        drawPage(docPage);
}

void BKDocPageLabelView::setMapping(const PageMapping &wanted)
{
    if (std::exchange(mapping, wanted) != wanted)
        drawPage(docPage);
}

void BKDocPageLabelView::drawAllAnnos()
{
    cacheImage = QImage(size() * devicePixelRatioF(), QImage::Format_ARGB32_Premultiplied);
    cacheImage.setDevicePixelRatio(devicePixelRatioF());
    cacheImage.fill(Qt::transparent);
    drawn.clear();
    QPainter painter(&cacheImage);
    for (const auto &[id, anno] : docPage->annos) {
        if (id == leftOut)
            continue;
        mapping.paint(painter, *anno);
        drawn.insert(id);
    }
}

void BKDocPageLabelView::paintEvent(QPaintEvent *)
{
    if (!docPage || docPage->annos.empty())
        return;
    // A null picture has the size 0 x 0, so this catches a dropped picture as well as a new widget
    // size or pixel ratio.
    if (cacheImage.size() != size() * devicePixelRatioF())
        drawAllAnnos();
    QPainter(this).drawImage(0, 0, cacheImage);
}
