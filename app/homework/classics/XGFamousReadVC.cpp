#include "app/homework/classics/XGFamousReadVC.h"

#include "app/common/pdf/ZPDFReaderController.h"
#include "app/common/views/XGNoDataView.h"
#include "app/homework/papers/FileDownload.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/screens/Layout.h"

XGFamousReadVC::XGFamousReadVC(const Book &book) : book(book), borrowed(folders::caches() + "/book-XXXXXX") {}

void XGFamousReadVC::viewDidLoad()
{
    setTitle("名著详细");
    setBackground(theme::background);
    if (!book.checkDownloaded())
        return borrow();
    const auto readAnew = [this] {
        book.setDownloaded(false);
        borrow();
    };
    connect(showPages(book.path()), &ZPDFReaderController::foundUnreadable, this, readAnew, Qt::QueuedConnection);
}

void XGFamousReadVC::borrow()
{
    showHud(text("preview.loading"));
    const QString path = borrowed.filePath("book.pdf");
    auto *download = new FileDownload(QUrl(book.source_path), path, this, "GET");
    connect(download, &FileDownload::finished, this, [=, this](bool success) {
        hideHud();
        if (success)
            showPages(path);
        else
            (new XGNoDataView("nodata_book", text("classics.notLoaded")))->cover(this);
    });
}

ZPDFReaderController *XGFamousReadVC::showPages(const QString &path)
{
    auto *reader = new ZPDFReaderController(book.source_name, path, book.source_name);
    embed(reader);
    place(reader, [this] { return rect(); });
    return reader;
}
