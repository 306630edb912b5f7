#pragma once

#include "app/common/pdf/PdfFile.h"
#include "platform/ui/screens/ViewController.h"

#include <memory>

/// A PDF document, read page by page.
class ZPDFReaderController : public ViewController
{
    Q_OBJECT

public:
    /// The path of a file on this machine. The note stands below the pages, beside their number.
    ZPDFReaderController(const QString &titleText, const QString &fileName, const QString &note = {});

    void viewDidLoad() override;

signals:
    void foundUnreadable();

private:
    QString fileName;
    QString note;
    std::unique_ptr<PdfFile> document;
};
