#pragma once

class QString;
class QWidget;

/// An open PDF file. What reads it is a module, as it stands on a large library.
class PdfFile
{
public:
    virtual ~PdfFile() = default;

    virtual int pageCount() const = 0;
    /// A view of one page, counted from 0, that must not be shown once the file is gone.
    virtual QWidget *makePage(int page) = 0;
};

/// Null when the file cannot be read or has no pages.
extern "C" PdfFile *openPdfFile(const QString &path);
