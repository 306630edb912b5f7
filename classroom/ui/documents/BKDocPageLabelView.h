#pragma once

#include "classroom/ui/documents/BKDocument.h"
#include "classroom/ui/documents/PageMapping.h"

#include <QSet>
#include <QWidget>

/// The annotations that stay on a page, over its slide. They are kept as a picture, to which a new one is added; the
/// picture is made anew only when one of them has changed or gone.
class BKDocPageLabelView : public QWidget
{
public:
    using QWidget::QWidget;

    /// Shows all annotations of the page as they are now.
    void drawPage(BKDocPagePtr page);
    /// Adds one that the page has just been given.
    void drawSingleAnno(const BKAnnoBase &anno);
    /// A stroke that is shown elsewhere while it grows; painted twice, a highlighter would darken.
    void leaveOut(const BKAnnoBase *stroke);

    void setMapping(const PageMapping &wanted);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void drawAllAnnos();

    BKDocPagePtr docPage;
    PageMapping mapping;
    QImage cacheImage; // null: it is out of date
    QSet<qint64> drawn;
    std::optional<qint64> leftOut;
};
