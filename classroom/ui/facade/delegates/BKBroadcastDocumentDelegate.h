#pragma once

#include "classroom/ui/documents/BKDocument.h"

#include <QObject>

/// What happens to the room's documents. The document view has been told already.
class BKBroadcastDocumentDelegate : public QObject
{
    Q_OBJECT

signals:
    void didReceiveDocModuleInitResult(bool ready);
    void didOpenDocument(const BKDocumentPtr &document);
    void didCloseDocument(quint32 docID);
    void didSlideToPage(quint32 pageID, quint32 docID, int step);
    void didFinishLoadingPage(const BKDocPagePtr &page, quint32 docID);
    /// Null for a cleaner. Of a stroke that is being drawn, only the newest piece.
    void didReceiveAnno(const BKAnnoPtr &anno, quint32 pageID, quint32 docID);
    /// The id 0 stands for all of the page.
    void didRemoveAnno(qint64 annoID, quint32 pageID, quint32 docID);
    void doc(quint32 docID, bool savedOnServer, bool bySelf);
};
