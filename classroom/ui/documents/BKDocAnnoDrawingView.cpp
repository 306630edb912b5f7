#include "classroom/ui/documents/BKDocAnnoDrawingView.h"

#include "platform/ui/pictures/Pictures.h"

#include <QPainter>

bool BKDocAnnoDrawingView::isSpecial(const BKAnnoBase &anno)
{
    using enum BKAnnoType;
    return anno.type() == Point || anno.type() == PointEx || anno.type() == FreePenEx;
}

void BKDocAnnoDrawingView::drawSomeSpecialAnnos(BKAnnoPtr special)
{
    if (!special || !isSpecial(*special))
        return;
    if (stroke() && special != anno)
        emit didFinishDrawingFreePenEXAnno(*stroke());
    anno = std::move(special);
    if (stroke() && stroke()->stepType == BKAnnoFreePenEx::Last) {
        emit didFinishDrawingFreePenEXAnno(*stroke());
        anno = {};
    }
    update();
}

void BKDocAnnoDrawingView::drawPage()
{
    if (stroke())
        anno = {};
    update();
}

void BKDocAnnoDrawingView::setMapping(const PageMapping &wanted)
{
    if (std::exchange(mapping, wanted) != wanted)
        update();
}

void BKDocAnnoDrawingView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const auto put = [&](const char *picture, QPointF at) {
        painter.drawPixmap(mapping.map(at), pictures::named(picture, {16, 16}));
    };
    if (const auto *pointer = dynamic_cast<BKAnnoPoint *>(anno.get())) {
        const auto *typed = dynamic_cast<const BKAnnoPointEx *>(pointer);
        put(typed && typed->pointType ? "arrow@2x" : "cross@2x", pointer->point);
    } else if (stroke() && !stroke()->points.isEmpty()) {
        mapping.paint(painter, *anno);
        put("pencil@2x", stroke()->points.last());
    }
}
