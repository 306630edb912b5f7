#pragma once

#include "app/common/XGScheme.h"

class CommonModel;
class ViewController;

/// Fetches a homework's paper as a Word document and adds it to the student's downloads. The screen tells how it goes,
/// and takes no touches until it is over. Its way back stays open: the download stops with it.
void downLoadWithModel(const CommonModel &homework, ViewController &screen);

/// The papers that were downloaded on this machine.
class DownloadedPapers : public XGScheme
{
public:
    DownloadedPapers() : XGScheme("tovani.db") { createFileTable(); }

    static QString pathOf(const QString &fileID);
    /// Where copies of a document lie that were handed to the mail program.
    static QString mailFolderOf(const QString &path);

    /// Of the student who is signed in.
    [[nodiscard]] bool add(const CommonModel &homework, const QString &fileID);
    QList<XGFileModel> own() const;
};
