#pragma once

#include "classroom/ui/documents/BKDocView.h"

#include <QPointer>

#include <optional>

/// Keeps the room's open documents with their pages and annotations, knows where the presenter is, and tells the view
/// what to draw.
class BKDocManager
{
public:
    explicit BKDocManager(BKDocView *view);

    /// From the second one on it is a reconnection: all is forgotten, and the room tells it again.
    void docJoinConfirm(bool result);
    void docOpened(const BKDocumentPtr &document);
    void docClosed(quint32 docID);
    void goToDoc(quint32 docID, quint32 pageID, int step);
    void doc(quint32 docID, bool savedOnServer, bool bySelf);
    void pageReady(quint32 docID, const BKDocPagePtr &page);
    void receiveAnno(const BKAnnoPtr &anno, quint32 docID, quint32 pageID);
    /// The id 0 stands for all of the page.
    void removeAnno(qint64 annoID, quint32 docID, quint32 pageID);

    std::optional<std::map<quint32, BKDocumentPtr>> documents; // none until the module is ready
    quint32 currentDocID = 0;
    quint32 currentPageID = 0;
    int currentStep = 0;
    bool reconnected = false;
    QPointer<BKDocView> docView;

private:
    [[nodiscard]] BKDocPagePtr pageOf(quint32 docID, quint32 pageID) const;
    [[nodiscard]] bool isShown(quint32 docID, quint32 pageID) const;
    void redrawPage();

    QTimer delayedRedraw;
    std::weak_ptr<BKDocPage> drawnPage; // ids do not tell: a document that is opened again has new pages
};
