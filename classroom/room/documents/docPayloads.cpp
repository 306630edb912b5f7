/*
 * Turns documents and annotations into payloads and back. A record lays out its fields once, in
 * fields() or a body() overload, and the same code serves for writing and reading, so the order of
 * the calls is the wire format. Because running it can change the record, the encoders work on
 * copies.
 */
#include "classroom/room/documents/docPayloads.h"

namespace {

struct PageRecord {
    RtPage page{};
    void fields(Wire &wire)
    {
        // These three are locals: reading overwrites them and nothing compares them, so a page
        // with other values is accepted.
        std::uint8_t version = 1;
        std::uint16_t type = 514;
        std::uint32_t reserved = 0;
        wire(version, type, reserved, page.pageName, reserved, page.bitCount, page.pageWidth, page.pageHeight);
        wire(page.pageID, page.reservedText).longText(page.fullText).longText(page.titleText)(page.pageComment);
        wire.longText(page.aniCfg)(page.aniStep);
    }
};

struct DocumentPdu {
    static constexpr std::uint16_t type = 513;
    std::uint32_t docID{};
    std::int32_t docType{};
    std::string docName{};
    UserId ownerID{};
    bool savedOnServer{};
    std::vector<PageRecord> pages{};
    void fields(Wire &wire)
    {
        // The number of pages stands ahead of the name, the pages themselves at the end, hence the
        // two steps. docID is on the wire twice, and when reading the second one stays.
        const std::size_t count = wire(docID, docType).count(pages);
        wire(docName, ownerID, docID, savedOnServer).items(pages, count);
    }
};

struct PointRecord : tagPOINT {
    void fields(Wire &wire) { wire(x, y); }
};

Wire &head(Wire &wire, RtAnnoBase &it) { return wire(it.annoID, it.docID, it.pageID).low<std::uint32_t>(it.ownerID); }
Wire &corners(Wire &wire, tagRECT &rect) { return wire(rect.left, rect.top, rect.right, rect.bottom); }

// Has an order of its own and no owner, so ownerID is 0 after decoding.
Wire &body(Wire &wire, RtAnnoCleaner &it) { return wire(it.annoID, it.removedAnnoID, it.docID, it.pageID); }
Wire &body(Wire &wire, RtAnnoPointer &it) { return head(wire, it)(it.point.x, it.point.y); }
// The cast picks the overload of the base. Without it the function would call itself without end.
Wire &body(Wire &wire, RtAnnoPointerEx &it) { return body(wire, static_cast<RtAnnoPointer &>(it))(it.pointType); }
// Serves circle, rectangle and plain line, which add no fields.
Wire &body(Wire &wire, RtAnnoShape &it) { return corners(head(wire, it), it.rect)(it.color, it.lineSize); }
Wire &body(Wire &wire, RtAnnoLineEx &it) { return body(wire, static_cast<RtAnnoShape &>(it))(it.lineType); }
Wire &body(Wire &wire, RtAnnoText &it) { return corners(head(wire, it)(it.textColor, it.fontSize), it.rect)(it.text); }

// The top byte of the colour is 0 for a highlighter. It changes the record, which is the payload's own copy.
Wire &body(Wire &wire, RtAnnoFreepen &it)
{
    // Colour 0x123456 becomes 0x01123456 for a pen and stays 0x00123456 for a highlighter. When
    // reading, the value from the wire replaces this one.
    it.color = (it.color & 0xFFFFFF) | (it.isHighlight ? 0 : 1 << 24);
    // Filled from the record for writing, and by list() when reading. Copying it back afterwards
    // suits both.
    std::vector<PointRecord> points;
    for (const tagPOINT point : it.points)
        points.push_back({point});
    head(wire, it)(it.color, it.lineSize).list<std::uint32_t>(points);
    it.points.assign(points.begin(), points.end());
    it.isHighlight = it.color >> 24 == 0;
    return wire;
}
Wire &body(Wire &wire, RtAnnoFreepenEx &it) { return body(wire, static_cast<RtAnnoFreepen &>(it))(it.stepType); }

// Mostly 2048 plus the type, so text, 4, gives 2052. The cleaner, the pointer and the pen are
// numbered in another order, and the pen in pieces, 16, has 2058 instead of 2064.
constexpr std::uint16_t payloadType(std::int32_t annoType)
{
    switch (annoType) {
    case RtAnnoCleaner::type: return 2049;
    case RtAnnoPointer::type: return 2050;
    case RtAnnoFreepen::type: return 2051;
    case RtAnnoFreepenEx::type: return 2058;
    default: return std::uint16_t(2048 + annoType);
    }
}

template <class Record>
struct AnnoPdu {
    static constexpr std::uint16_t type = payloadType(Record::type);
    static constexpr bool lenient = true;
    Record record{};
    void fields(Wire &wire) { body(wire, record); }
};

template <class... Records>
std::optional<RtAnno> decodeOneOf(std::string_view data)
{
    // Stays empty when the data is of none of the given types.
    std::optional<RtAnno> anno;
    ModulePdu::Dispatch<AnnoPdu<Records>...>(data, [&](auto &payload) { anno = std::move(payload.record); });
    return anno;
}

} // namespace

std::string EncodeDocument(const RtDocument &document)
{
    // Positional, so the values have to keep the order of the fields here and in RtPage.
    DocumentPdu payload{document.docID, document.docType, document.docName, document.ownerID, document.savedOnServer};
    for (const RtPage &it : document.pages)
        payload.pages.push_back({{it.pageID, it.pageName, it.bitCount, it.pageWidth, it.pageHeight, it.reservedText,
                                  it.fullText, it.titleText, it.pageComment, it.aniCfg, it.aniStep}});
    return ModulePdu::Encode(payload);
}

std::optional<RtDocument> DecodeDocument(std::string_view data)
{
    auto payload = ModulePdu::Decode<DocumentPdu>(data);
    if (!payload)
        return std::nullopt;
    RtDocument document{
        {}, payload->docID, payload->docType, payload->docName, payload->ownerID, payload->savedOnServer};
    for (PageRecord &record : payload->pages)
        document.pages.push_back(std::move(record.page));
    return document;
}

std::string EncodeAnno(const RtAnno &anno)
{
    // The payload gets a copy of the record, which keeps the change of a pen's colour away from
    // the caller's annotation.
    return std::visit([]<class Record>(const Record &record) { return ModulePdu::Encode(AnnoPdu<Record>{record}); },
                      anno);
}

std::optional<RtAnno> DecodeAnno(std::string_view data)
{
    return decodeOneOf<RtAnnoFreepenEx, RtAnnoPointerEx, RtAnnoCleaner, RtAnnoFreepen, RtAnnoText, RtAnnoCircle,
                       RtAnnoRect, RtAnnoLine, RtAnnoLineEx>(data);
}
