#pragma once

#include "platform/ui/ViewController.h"

#include <QPdfDocument>
#include <QPdfPageRenderer>

/// A PDF document, read page by page.
class ZPDFReaderController : public ViewController
{
    Q_OBJECT

public:
    /// The path of a file on this machine.
    ZPDFReaderController(const QString &titleText, const QString &fileName);

    void viewDidLoad() override;

private:
    QString fileName;
    QPdfDocument document;
    QPdfPageRenderer renderer;
};
