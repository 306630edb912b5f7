#pragma once

#include "classroom/ui/documents/PageMapping.h"

#include <QWidget>

/// What passes over a page: the presenter's pointer, or the stroke that is being drawn with a pencil at its tip.
/// It shows one of them at a time.
class BKDocAnnoDrawingView : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    [[nodiscard]] static bool isSpecial(const BKAnnoBase &anno);

    void drawSomeSpecialAnnos(BKAnnoPtr special);
    /// Drops a stroke, for a page that is drawn anew with all of its strokes. A pointer stays.
    void drawPage();

    void setMapping(const PageMapping &wanted);

    [[nodiscard]] const BKAnnoFreePenEx *stroke() const { return dynamic_cast<BKAnnoFreePenEx *>(anno.get()); }

signals:
    /// The stroke is no longer shown here: it has ended, or something else has come in between.
    void didFinishDrawingFreePenEXAnno(const BKAnnoFreePenEx &stroke);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    BKAnnoPtr anno;
    PageMapping mapping;
};
