#pragma once

#include "classroom/ui/documents/BKDocPageDrawingView.h"
#include "platform/ui/scrolling/ZoomView.h"

#include <QVariantAnimation>

/// Shows the room's documents. Give it to the broadcast manager before setting its document delegate.
/// It zooms, up to four times, only after setZoomEnabled(true).
class BKDocView : public ZoomView
{
public:
    explicit BKDocView(QWidget *parent = nullptr);

    /// Another page or step.
    void drawPage(const BKDocPagePtr &page, int step, quint32 docID);
    /// The same page, whose annotations have changed.
    void drawPage(const BKDocPagePtr &page, quint32 docID);
    void drawAnno(const BKAnnoPtr &anno, const BKDocPagePtr &page) { pageDrawingView()->drawAnno(anno, page); }
    /// Whose page was drawn last; nothing when all documents are closed.
    [[nodiscard]] std::optional<quint32> shownDocument() const { return pageDrawingView()->shownDocument(); }
    [[nodiscard]] bool isPageLoaded() const { return pageDrawingView()->isPageLoaded(); }
    void clearPageAndAnno() { pageDrawingView()->clearLastPageAndAnno(); }

    void goToAnimationStep(int step);
    [[nodiscard]] int docViewGetCurrentDocAnnoStepCount() const
    {
        return pageDrawingView()->getCurrentDocAnnoStepCount();
    }

    void setFullMode(bool full) { pageDrawingView()->setFullMode(full); }
    void setGlkBackgroundColor(int red, int green, int blue) { pageDrawingView()->setGlkBackColor(red, green, blue); }
    void setLimitTextureCount(int limit) { pageDrawingView()->setlimitTextureCount(limit); }
    void reSetDocView();

    void docViewFreeRender() { pageDrawingView()->glkFreeRender(); }
    void docViewInitRender() { pageDrawingView()->glkInitRender(); }
    void docViewReOpenFile() { pageDrawingView()->glkReOpenFile(); }

    [[nodiscard]] BKDocPageDrawingView *pageDrawingView() const
    {
        return static_cast<BKDocPageDrawingView *>(content());
    }

protected:
    void resizeEvent(QResizeEvent *) override { reSetDocView(); }

private:
    QVariantAnimation zoomingOut;
};
