#pragma once

#include "classroom/room/documents/ModuleDoc.h"

/// Documents and drawing in IRoutine.
class DocOperations : ModuleOperations<ModuleDoc>
{
public:
    using Id = std::uint32_t;

    /// A document is published with DocOpen, DocTranslateData for each page, and DocTranslateEnd, up to which the
    /// pointer is good, or the next lesson. Null during another one, and until the server has sent ids, a moment after
    /// OnDocJoinConfirm.
    const RtDocument *DocOpen(Text path) { return module().OpenDoc(path); }
    bool DocTranslateBegin(Id /*doc*/) { return true; }
    bool DocTranslateData(Id doc, Id page, std::int32_t width, std::int32_t height, std::int32_t bitCount, Text title,
                          Text fullText, Text aniCfg, Text comment, Text data)
    {
        return module().DocTranslataData(doc,
                                         {.pageID = page,
                                          .bitCount = std::int8_t(bitCount),
                                          .pageWidth = std::int16_t(width),
                                          .pageHeight = std::int16_t(height),
                                          .fullText = fullText,
                                          .titleText = title,
                                          .pageComment = comment,
                                          .aniCfg = aniCfg,
                                          .pageData = data});
    }
    bool DocTranslateEnd(Id doc, bool isSuccess) { return module().DocTranslateEnd(doc, isSuccess); }
    bool DocSaveToServer(Id doc) { return module().NofityDocSaveOnServer(doc); }
    bool DocClose(Id doc, bool flag) { return module().CloseDoc(doc, flag); }
    bool DocPostUserMessage(Text text, bool flag) { return module().PostUserMessage(text, flag); }

    const RtDocument *DocGetCurrentDoc() { return module().GetCurrentDoc(); }
    bool DocGotoPage(Id doc, std::int32_t page, bool sync) { return module().GotoPage(doc, page, sync); }
    bool DocGotoAnimation(Id doc, Id page, std::int32_t step, bool sync)
    {
        return module().GotoAnimation(doc, page, step, sync);
    }

    /// The record gets its ids; the page keeps a copy.
    bool DocAddAnno(Id doc, Id page, RtAnno &anno) { return module().SendAnno(doc, page, anno); }
    bool DocAddAnno(Id doc, Id page, RtAnno &&anno) { return module().SendAnno(doc, page, anno); }
    bool DocRemoveAnno(Id doc, Id page, std::int64_t annoID)
    {
        return annoID != 0 && module().NotifyAnnoRemove(doc, page, annoID);
    }
    bool DocRemoveAllAnno(Id doc, Id page) { return module().NotifyAnnoRemove(doc, page, 0); }

protected:
    ~DocOperations() = default;
};
