#include "classroom/ui/facade/BKConverter.h"
#include "classroom/ui/facade/Call.h"

using Manager = BKBroadcastManager;

namespace {

QString named(const QString &fileName) { return "docFileName =" + fileName + "  "; }
QString ofDocument(quint32 docID) { return QString("docId =%1 ").arg(docID); }
QString ofPage(quint32 docID, quint32 pageId) { return ofDocument(docID) + QString(",pageId=%1 ").arg(pageId); }
QString ofFile(quint32 fileHandle) { return QString("fileHandle =%1 ").arg(fileHandle); }

BKDocumentPtr converted(const RtDocument *document)
{
    return document ? BKConverter::convertFromRtDoc(*document) : nullptr;
}

}

quint32 Manager::publishDocOpen(Text fileName)
{
    const BKDocumentPtr document = converted(logged(named(fileName)).forward(&IRoutine::DocOpen, fileName));
    if (!document)
        return noDocument;
    logged(document->docName);
    publishDocTranslateBegin(document->docID);
    return document->docID;
}

BKDocumentPtr Manager::publishDocOpenTwo(Text fileName)
{
    return converted(logged(named(fileName)).forward(&IRoutine::DocOpen, fileName));
}

BKDocumentPtr Manager::publishDocGetCurrentDoc()
{
    const BKDocumentPtr document = converted(logged("DocGetCurrentDoc ").forward(&IRoutine::DocGetCurrentDoc));
    if (document)
        logged(QString("id=%1 ").arg(document->docID));
    return document;
}

bool Manager::publishDocTranslateBegin(quint32 fileHandle)
{
    return logged(ofFile(fileHandle)).forward(&IRoutine::DocTranslateBegin, fileHandle);
}

bool Manager::publishDocTranslataData(quint32 fileHandle, quint32 pageHandle, quint32 pageWidth, quint32 pageHeight,
                                      qint32, Text titleText, Text fullText, Text aniCfg, Text pageComment,
                                      const QByteArray &data)
{
    constexpr int bitCount = 64;
    return logged(ofFile(fileHandle))
        .forward(&IRoutine::DocTranslateData, fileHandle, pageHandle, pageWidth, pageHeight, bitCount, titleText,
                 fullText, aniCfg, pageComment, data.toStdString());
}

bool Manager::publishDocTranslateEnd(quint32 fileHandle, bool bSuccess)
{
    return logged(ofFile(fileHandle)).forward(&IRoutine::DocTranslateEnd, fileHandle, bSuccess);
}

bool Manager::publishDocRemoteOpen(Text fileName)
{
    return logged(named(fileName)).forwardOrYes(&IRoutine::DocRemoteOpen, fileName);
}

bool Manager::publishDocGotoPage(quint32 docID, quint32 pageId, bool sync2other)
{
    return logged(ofPage(docID, pageId)).forwardOrYes(&IRoutine::DocGotoPage, docID, pageId, sync2other);
}

bool Manager::publishDocGotoAnimation(quint32 docID, quint32 pageId, qint32 step, bool sync2other)
{
    return logged(ofPage(docID, pageId) + QString(",step=%1").arg(step))
        .forwardOrYes(&IRoutine::DocGotoAnimation, docID, pageId, step, sync2other);
}

bool Manager::publishDocSaveToServer(quint32 docID)
{
    return logged(ofDocument(docID)).forwardOrYes(&IRoutine::DocSaveToServer, docID);
}

bool Manager::publishDocClose(quint32 docID)
{
    return logged(ofDocument(docID)).forwardOrYes(&IRoutine::DocClose, docID, false);
}

bool Manager::publishDocAddAnnotation(quint32 docID, quint32 pageId, RtAnno &anno)
{
    return logged(ofDocument(docID)).forwardOrYes([&](IRoutine &routine) {
        return routine.DocAddAnno(docID, pageId, anno);
    });
}

bool Manager::publishDocRemoveAnnotation(quint32 docID, quint32 pageId, const RtAnno &anno)
{
    return logged(ofPage(docID, pageId)).forwardOrYes(&IRoutine::DocRemoveAnno, docID, pageId, HeadOf(anno).annoID);
}

bool Manager::publishDocRemoveAllAnnotation(quint32 docID, quint32 pageId)
{
    return logged(ofPage(docID, pageId)).forwardOrYes(&IRoutine::DocRemoveAllAnno, docID, pageId);
}
