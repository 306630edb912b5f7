#include "classroom/ui/facade/BKConverter.h"

namespace BKConverter {
namespace {

QPointF pointOf(tagPOINT point) { return QPoint(point.x, point.y); }

template <class Anno>
Anno withHead(const RtAnnoBase &record)
{
    Anno anno;
    anno.annoID = record.annoID;
    anno.pageID = record.pageID;
    anno.docID = record.docID;
    return anno;
}

template <class Anno>
Anno withOutline(const auto &record)
{
    auto anno = withHead<Anno>(record);
    anno.lineSize = record.lineSize;
    anno.lineColor = convertFromColor(record.color);
    return anno;
}

template <class Anno>
Anno box(const RtAnnoShape &record)
{
    auto anno = withOutline<Anno>(record);
    const auto [left, top, right, bottom] = record.rect;
    anno.rect = {pointOf({left, bottom}), pointOf({right, top})};
    return anno;
}

template <class Anno = BKAnnoPoint>
Anno convert(const RtAnnoPointer &record)
{
    auto anno = withHead<Anno>(record);
    anno.point = pointOf(record.point);
    return anno;
}

template <class Anno = BKAnnoFreePen>
Anno convert(const RtAnnoFreepen &record)
{
    auto anno = withOutline<Anno>(record);
    anno.points = convertAll(record.points, pointOf);
    anno.isHighlight = record.isHighlight;
    return anno;
}

template <class Anno = BKAnnoLine>
Anno convert(const RtAnnoLine &record)
{
    auto anno = withOutline<Anno>(record);
    anno.startPoint = pointOf({record.rect.left, record.rect.top});
    anno.endPoint = pointOf({record.rect.right, record.rect.bottom});
    return anno;
}

BKAnnoCircle convert(const RtAnnoCircle &record) { return box<BKAnnoCircle>(record); }

BKAnnoRect convert(const RtAnnoRect &record) { return box<BKAnnoRect>(record); }

BKAnnoPointEx convert(const RtAnnoPointerEx &record)
{
    auto anno = convert<BKAnnoPointEx>(record);
    anno.pointType = record.pointType;
    return anno;
}

BKAnnoFreePenEx convert(const RtAnnoFreepenEx &record)
{
    auto anno = convert<BKAnnoFreePenEx>(record);
    anno.stepType = record.stepType;
    return anno;
}

BKAnnoLineEx convert(const RtAnnoLineEx &record)
{
    auto anno = convert<BKAnnoLineEx>(record);
    anno.lineType = record.lineType;
    return anno;
}

BKAnnoCleaner convert(const RtAnnoCleaner &record)
{
    auto anno = withHead<BKAnnoCleaner>(record);
    anno.removedAnnoID = record.removedAnnoID;
    return anno;
}

BKAnnoText convert(const RtAnnoText &record)
{
    auto anno = withHead<BKAnnoText>(record);
    anno.text = textOf(record.text);
    anno.textColor = convertFromColor(record.textColor);
    anno.fontSize = record.fontSize;
    anno.point = pointOf({record.rect.left, record.rect.top});
    return anno;
}

}

BKDocumentPtr convertFromRtDoc(const RtDocument &record)
{
    BKDocument document{record.docID,   textOf(record.docName), record.docType,
                        record.ownerID, record.savedOnServer,   record.currentPageIndex};
    for (const RtPage &page : record.pages)
        document.pages.emplace(page.pageID, convertFromPage(page));
    return std::make_shared<BKDocument>(std::move(document));
}

BKDocPagePtr convertFromPage(const RtPage &record)
{
    return std::make_shared<BKDocPage>(record.pageID, record.pageWidth, record.pageHeight,
                                       QByteArray::fromStdString(record.pageData),
                                       QByteArray::fromStdString(record.aniCfg));
}

BKAnnoPtr convertFromAnno(const RtAnno &record)
{
    return std::visit(
        [](const auto &kind) -> BKAnnoPtr { return std::make_shared<decltype(convert(kind))>(convert(kind)); }, record);
}

QColor convertFromColor(std::uint32_t color) { return {quint8(color), quint8(color >> 8), quint8(color >> 16)}; }

}
