#pragma once

#include "platform/ui/screens/ViewController.h"

class Label;
class PageView;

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
    QWidget *makePage(int page);
    void drawPages();
    void showNumber();

    QString fileName;
    QString note;
    PageView *pages = nullptr;
    Label *number = nullptr;
    int pageCount = 0; // while it is not known
};
