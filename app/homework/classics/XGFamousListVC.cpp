#include "app/homework/classics/XGFamousListVC.h"

#include "app/homework/classics/FamousCollectionViewCell.h"
#include "app/homework/classics/XGFamousReadVC.h"
#include "app/homework/papers/FileDownload.h"
#include "app/net/PagedList.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

void XGFamousListVC::viewDidLoad()
{
    setTitle("名著阅读");
    const auto fetch = [](int, int, const Completion &done) { api().getFamousReadListCompleteBlock(done); };
    list = new PagedList(PagedList::wholeList, fetch, this);
    place(list, [this] { return rect(); });
    list->setLook({.ground = theme::background, .row = theme::background, .lines = false, .highlights = false});
    list->setEmptyNote("nodata_book", text("classics.none"));
    list->rowHeight = [](int) { return FamousCollectionViewCell::rowHeight; };
    list->showRows<FamousCollectionViewCell>([this](int row, FamousCollectionViewCell &cell) {
        cell.setupCell(bookAt(row), row, percents.value(row));
        cell.downLoadButtonTapAction = [this, row] { downLoad(row); };
    });
    list->tapped = [this](int row) { navigation()->push(new XGFamousReadVC(bookAt(row))); };
    auto *lastGap = new QWidget;
    lastGap->setFixedHeight(theme::gap);
    list->setFooter(lastGap);
    list->loadFirstPage();
}

void XGFamousListVC::viewWillAppear() { list->reload(); }

Book XGFamousListVC::bookAt(int row) const { return Book::initWithItem(list->entry(row)); }

// The way back stays open: a download that is left goes on from there the next time.
void XGFamousListVC::downLoad(int row)
{
    const Book book = bookAt(row);
    if (book.path().isEmpty())
        return hints::showError("下载失败");
    showHud("正在下载中...");
    showProgress(row, 0);
    auto *download = new FileDownload(QUrl(book.source_path), book.path(), this);
    connect(download, &FileDownload::progressed, this, [=, this](int percent) { showProgress(row, percent); });
    connect(download, &FileDownload::finished, this, [=, this](bool success) {
        book.setDownloaded(success);
        showProgress(row, {});
        hideHud();
        if (success)
            hints::showSuccess("下载完成");
        else
            hints::showError("下载失败");
    });
}

void XGFamousListVC::showProgress(int row, std::optional<int> percent)
{
    if (std::exchange(percents[row], percent) != percent)
        list->reloadRow({0, row});
}
