/*
 * Hands pages and steps on to the page view and decides what becomes of the zoom. Another page or
 * step resets it at once; a redraw of the same page lets it glide back to 1 when animations are
 * on.
 */
#include "classroom/ui/documents/BKDocView.h"

#include "classroom/base/LogWrapper.h"
#include "platform/ui/Theme.h"

BKDocView::BKDocView(QWidget *parent) : ZoomView(new BKDocPageDrawingView, parent)
{
    setZoomEnabled(false);
    // Only the end is fixed; each run starts from the zoom of that moment.
    zoomingOut.setEndValue(1.);
    connect(&zoomingOut, &QVariantAnimation::valueChanged, this,
            [this](const QVariant &zoom) { zoomTo(zoom.toDouble(), rect().center()); });
}

void BKDocView::drawPage(const BKDocPagePtr &page, int step, quint32 docID)
{
    reSetDocView();
    pageDrawingView()->drawPage(page, docID);
    // The step comes after the page, since it applies to the slide that the player holds by then.
    pageDrawingView()->goToAnimationStep(step);
}

void BKDocView::drawPage(const BKDocPagePtr &page, quint32 docID)
{
    if (zoom() > 1 && theme::isAnimated()) {
        zoomingOut.stop();
        zoomingOut.setStartValue(zoom());
        zoomingOut.start();
    } else {
        reSetDocView();
    }
    pageDrawingView()->drawPage(page, docID);
}

void BKDocView::goToAnimationStep(int step)
{
    UC_LOG(Info, "step===" << step);
    pageDrawingView()->goToAnimationStep(step);
}

void BKDocView::reSetDocView()
{
    // An animation left running would go on changing the zoom after the reset.
    zoomingOut.stop();
    reset();
}
