#pragma once

#include "app/homework/classics/Book.h"
#include "platform/ui/screens/ViewController.h"

#include <QTemporaryDir>

class ZPDFReaderController;

/// A classic book to read: the downloaded copy, else one that is fetched for as long as the screen stays.
class XGFamousReadVC : public ViewController
{
    Q_OBJECT

public:
    explicit XGFamousReadVC(const Book &book);

    void viewDidLoad() override;

private:
    void borrow();
    ZPDFReaderController *showPages(const QString &path);

    Book book;
    QTemporaryDir borrowed;
};
