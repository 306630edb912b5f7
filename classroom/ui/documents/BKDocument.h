#pragma once

#include "classroom/ui/documents/BKAnno.h"

#include <map>

struct BKDocPage {
    quint32 pageID = 0;
    qint16 pageWidth = 0, pageHeight = 0;
    QByteArray pageData = {}; // a movie or a JPEG; empty until it has arrived
    QByteArray aniCfg = {};
    std::map<qint64, BKAnnoPtr> annos = {};
};

using BKDocPagePtr = std::shared_ptr<BKDocPage>;

/// A document that is shared in the room.
struct BKDocument {
    quint32 docID = 0;
    QString docName = {};
    qint32 docType = 0;
    qint64 ownerID = 0;
    bool savedOnServer = false;
    qint32 currentPageIndex = 0;
    std::map<quint32, BKDocPagePtr> pages = {};
};

using BKDocumentPtr = std::shared_ptr<BKDocument>;
