#pragma once

#include "classroom/room/documents/DocEvent.h"

#include <map>

/// The open documents with what is drawn on them, and which of them is shown. A document and its pages stay at their
/// addresses until it is removed.
class DocumentList
{
public:
    DocumentList() = default;
    DocumentList(const DocumentList &) = delete;

    /// Null when its id is listed already.
    RtDocument *Add(RtDocument document);
    bool Remove(std::uint32_t docID);

    [[nodiscard]] std::list<RtDocument> &GetAll() { return documents; }
    [[nodiscard]] RtDocument *Find(std::uint32_t docID);
    [[nodiscard]] RtPage *FindPage(std::uint32_t docID, std::uint32_t pageID);
    [[nodiscard]] RtAnnoFreepenEx *FindStroke(const RtAnnoBase &piece);

    /// Shows a document, or none when it is not listed, at that page. Without such a page it stays where it was: null.
    RtPage *Activate(std::uint32_t docID, std::uint32_t pageID);
    [[nodiscard]] RtDocument *GetActive() const { return active; }
    [[nodiscard]] RtPage *GetActivePage() const;

    /// Erases, continues a stroke, or adds in place of its like. False without the page or the stroke.
    bool Apply(const RtAnno &anno);

private:
    struct Key {
        std::uint32_t docID = 0, pageID = 0;
        std::int64_t annoID = INT64_MIN;
        std::int32_t type = 0;
        auto operator<=>(const Key &) const = default;
    };

    void Put(RtPage &page, const RtAnno &anno);
    void Erase(RtPage &page, const Key &key);
    void Erase(RtPage &page, const RtAnnoCleaner &cleaner);
    bool Continue(const RtAnnoFreepenEx &piece);

    std::list<RtDocument> documents;
    RtDocument *active = nullptr;
    std::map<Key, std::list<RtAnno>::iterator> places;
    std::map<std::pair<std::uint32_t, std::uint32_t>, Key> pointers; // the last of each page
};
