/*
 * Draws one page in three layers: the player renders the slide into this widget, the kept
 * annotations lie over it, and the stroke that is still growing lies on top. Each change of page
 * goes through showAnnosOf, which hands the page to the layers and ends in fit; fit works out
 * where the page lies and gives both annotation layers the same mapping. The player answers
 * through its sink: it asks for a timer, whose ticks go back to OnTimer, and for repaints through
 * NeedDraw.
 */
#include "classroom/ui/documents/BKDocPageDrawingView.h"

#include "classroom/base/LogWrapper.h"

#include <QPainter>

BKDocPageDrawingView::BKDocPageDrawingView(QWidget *parent) : QWidget(parent)
{
    m_player->SetSink(this);
    m_player->SetBackgroundColor(255, 255, 255);
    mDocSwftimer.callOnTimeout([this] { m_player->OnTimer(); });
    connect(annoDrawingView, &BKDocAnnoDrawingView::didFinishDrawingFreePenEXAnno, annoLabelView,
            &BKDocPageLabelView::drawSingleAnno);
    // Both layers cover this widget and would otherwise take its mouse events.
    annoLabelView->setAttribute(Qt::WA_TransparentForMouseEvents);
    annoDrawingView->setAttribute(Qt::WA_TransparentForMouseEvents);
}

void BKDocPageDrawingView::drawPage(const BKDocPagePtr &page, quint32 docID)
{
    showAnnosOf(page);
    const Slide slide = page ? Slide{docID, page->pageID, page->pageData, page->aniCfg} : Slide{docID, 0, {}, {}};
    // The new slide is remembered even when there is no page, so shownDocument still names the
    // document while isPageLoaded turns false. The bytes count in the comparison: a page that was
    // first drawn empty is opened again once its data has arrived.
    if (std::exchange(opened, slide) == slide || !page)
        return;
    UC_LOG(Info, "drawPage-----docID=" << docID << ",page.pageID=" << page->pageID);
    if (m_player->OpenFile(slide.pageData.data(), int(slide.pageData.size()), slide.aniCfg.data(),
                           int(slide.aniCfg.size()), 0))
        UC_LOG(Info, "open OK");
}

void BKDocPageDrawingView::drawAnno(const BKAnnoPtr &anno, const BKDocPagePtr &page)
{
    if (page && page != docPage)
        showAnnosOf(page);
    if (anno && BKDocAnnoDrawingView::isSpecial(*anno))
        annoDrawingView->drawSomeSpecialAnnos(anno);
    else if (anno && page)
        annoLabelView->drawSingleAnno(*anno);
    // If the growing stroke is already in the kept picture, this has the picture made again
    // without it.
    annoLabelView->leaveOut(annoDrawingView->stroke());
}

void BKDocPageDrawingView::clearLastPageAndAnno()
{
    opened.reset();
    // The page object is shared, so its annotations go for everyone who holds it, not only from
    // the screen.
    if (docPage)
        docPage->annos.clear();
    showAnnosOf(docPage);
}

void BKDocPageDrawingView::showAnnosOf(const BKDocPagePtr &page)
{
    docPage = page;
    annoLabelView->drawPage(page);
    annoLabelView->leaveOut(nullptr);
    annoDrawingView->drawPage();
    fit();
}

void BKDocPageDrawingView::setFullMode(bool full)
{
    fullMode = full;
    fit();
}

void BKDocPageDrawingView::setGlkBackColor(int red, int green, int blue)
{
    m_player->SetBackgroundColor(red, green, blue);
    update();
}

// A page of 400 x 300 in a view of 1000 x 600 becomes 800 x 600 at x = 100, with both scales 2; in
// full mode it fills the view with scales 2.5 and 2. Without a page, or with a side of zero,
// fitted stays empty and the layers keep their old mapping.
void BKDocPageDrawingView::fit()
{
    const QSizeF page = docPage ? QSizeF(docPage->pageWidth, docPage->pageHeight) : QSizeF();
    fitted = {};
    update();
    if (page.isEmpty())
        return;
    fitted.setSize(page.scaled(size(), fullMode ? Qt::IgnoreAspectRatio : Qt::KeepAspectRatio));
    fitted.moveCenter(QRectF(rect()).center());
    const PageMapping mapping{fitted.width() / page.width(), fitted.height() / page.height(), fitted.x(), fitted.y()};
    annoLabelView->setMapping(mapping);
    annoDrawingView->setMapping(mapping);
}

void BKDocPageDrawingView::resizeEvent(QResizeEvent *)
{
    // The layers are as large as the view, not as the page, so that the offsets of the mapping
    // hold in them too.
    annoLabelView->resize(size());
    annoDrawingView->resize(size());
    fit();
}

void BKDocPageDrawingView::paintEvent(QPaintEvent *)
{
    // SetRect is given device pixels: at a ratio of 2, a page of 800 x 600 at (100, 0) is passed
    // as 1600 x 1200 at (200, 0).
    const QRect pixels = QRectF(fitted.topLeft() * devicePixelRatioF(), fitted.size() * devicePixelRatioF()).toRect();
    m_player->SetRect(pixels.x(), pixels.y(), pixels.width(), pixels.height());
    QPainter painter(this);
    m_player->Render(painter);
}

// What is drawn on a page comes and goes with its slide.
void BKDocPageDrawingView::NeedDraw(SwfPlayerBase *)
{
    annoLabelView->setVisible(!m_player->isBehind());
    annoDrawingView->setVisible(!m_player->isBehind());
    update();
}

void BKDocPageDrawingView::OnSetTimer(SwfPlayerBase *) { mDocSwftimer.start(66); }

void BKDocPageDrawingView::OnOpenComplete(SwfPlayerBase *, std::uint32_t) { UC_LOG(Info, "doc open ok"); }
