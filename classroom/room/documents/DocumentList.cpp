#include "classroom/room/documents/DocumentList.h"

#include <algorithm>
#include <utility>

RtDocument *DocumentList::Add(RtDocument document)
{
    return Find(document.docID) ? nullptr : &documents.emplace_back(std::move(document));
}

bool DocumentList::Remove(std::uint32_t docID)
{
    if (active && active->docID == docID)
        active = nullptr;
    std::erase_if(places, [&](const auto &entry) { return entry.first.docID == docID; });
    std::erase_if(pointers, [&](const auto &entry) { return entry.second.docID == docID; });
    return std::erase_if(documents, [&](const RtDocument &each) { return each.docID == docID; }) > 0;
}

RtDocument *DocumentList::Find(std::uint32_t docID)
{
    const auto found = std::ranges::find(documents, docID, &RtDocument::docID);
    return found != documents.end() ? &*found : nullptr;
}

RtPage *DocumentList::FindPage(std::uint32_t docID, std::uint32_t pageID)
{
    RtDocument *const document = Find(docID);
    if (!document)
        return nullptr;
    const auto found = std::ranges::find(document->pages, pageID, &RtPage::pageID);
    return found != document->pages.end() ? &*found : nullptr;
}

RtAnnoFreepenEx *DocumentList::FindStroke(const RtAnnoBase &piece)
{
    const auto found = places.find({piece.docID, piece.pageID, piece.annoID, RtAnnoFreepenEx::type});
    return found != places.end() ? &std::get<RtAnnoFreepenEx>(*found->second) : nullptr;
}

RtPage *DocumentList::Activate(std::uint32_t docID, std::uint32_t pageID)
{
    active = Find(docID);
    RtPage *const page = FindPage(docID, pageID);
    if (page)
        active->currentPageIndex = std::int32_t(page - active->pages.data());
    return page;
}

RtPage *DocumentList::GetActivePage() const
{
    return active && !active->pages.empty() ? &active->pages[std::size_t(active->currentPageIndex)] : nullptr;
}

bool DocumentList::Apply(const RtAnno &anno)
{
    RtPage *const page = FindPage(HeadOf(anno).docID, HeadOf(anno).pageID);
    if (!page)
        return false;
    const auto *const stroke = std::get_if<RtAnnoFreepenEx>(&anno);
    if (stroke && (stroke->stepType == stroke->Continues || stroke->stepType == stroke->Ends))
        return Continue(*stroke);
    if (const auto *const cleaner = std::get_if<RtAnnoCleaner>(&anno))
        Erase(*page, *cleaner);
    else
        Put(*page, anno);
    return true;
}

bool DocumentList::Continue(const RtAnnoFreepenEx &piece)
{
    RtAnnoFreepenEx *const stroke = FindStroke(piece);
    if (!stroke)
        return false;
    stroke->points.insert(stroke->points.end(), piece.points.begin(), piece.points.end());
    stroke->stepType = piece.stepType == piece.Ends ? piece.Finished : piece.Continues;
    return true;
}

void DocumentList::Put(RtPage &page, const RtAnno &anno)
{
    const Key key{HeadOf(anno).docID, page.pageID, HeadOf(anno).annoID, TypeOf(anno)};
    const auto place = page.annos.insert(page.annos.end(), anno); // first: it may be the very one that is replaced
    Erase(page, key.type == RtAnnoPointerEx::type ? std::exchange(pointers[{key.docID, key.pageID}], key) : key);
    places[key] = place;
}

void DocumentList::Erase(RtPage &page, const Key &key)
{
    if (const auto entry = places.extract(key))
        page.annos.erase(entry.mapped());
}

void DocumentList::Erase(RtPage &page, const RtAnnoCleaner &cleaner)
{
    const std::int64_t id = cleaner.removedAnnoID;
    auto next = places.lower_bound({cleaner.docID, page.pageID, id != 0 ? id : INT64_MIN});
    const auto end = places.upper_bound({cleaner.docID, page.pageID, id != 0 ? id : INT64_MAX, INT32_MAX});
    for (; next != end; next = places.erase(next))
        page.annos.erase(next->second);
}
