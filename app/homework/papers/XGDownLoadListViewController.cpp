/*
 * Lists the downloaded papers in steps of ten rows and lets the student open or delete them.
 * `showFirst` is the one place that fills `resultList`: it reads the records anew, keeps as many
 * as asked for and reloads the rows. A pull goes back to ten, the end of the list asks for ten
 * more, and a deletion keeps the present number. Taps and deletions find their record by row, so
 * `resultList` has to match the rows on the screen.
 */
#include "app/homework/papers/XGDownLoadListViewController.h"

#include "app/common/views/XGNoDataView.h"
#include "app/homework/papers/QueryCell.h"
#include "app/homework/papers/XGPaparLookViewController.h"
#include "platform/base/Texts.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

#include <QDir>

namespace {

constexpr int sizeNum = 10;
constexpr int rowHeight = 70;

}

void XGDownLoadListViewController::viewDidLoad()
{
    setTitle("我的下载");
    list = new ListView(this);
    place(list, [this] { return rect(); });
    list->rowCount = [this] { return int(resultList.size()); };
    list->rowHeight = [](int) { return rowHeight; };
    list->showRows<QueryCell>([this](int row, QueryCell &cell) { cell.setupBaseCellWithItem(resultList[row]); });
    list->tapped = [this](int row) { open(resultList[row]); };
    list->rowActions = [this](ListView::Index) {
        return QList<ListView::RowAction>{{text("downloads.delete"), {}, [this](int, int row) { remove(row); }}};
    };
    list->pulled = [this] { headerRefreshing(); };
    list->endReached = [this] { footerRefreshing(); };
    list->setEmptyView(new XGNoDataView("nodata_xiazai", "你当前没有任何下载记录哦~"));
    showFirst(sizeNum);
}

void XGDownLoadListViewController::headerRefreshing()
{
    showFirst(sizeNum);
    list->endRefresh();
}

// With 10 rows shown this asks for 20. If there are 13 records, `mid` gives 13 and `endLoading`
// gets false.
void XGDownLoadListViewController::footerRefreshing() { showFirst(resultList.size() + sizeNum); }

// Rows are counted, not pages: the pages have moved once a row is deleted or added.
void XGDownLoadListViewController::showFirst(qsizetype count)
{
    const QList<XGFileModel> all = scheme.own();
    resultList = all.mid(0, count);
    list->reload();
    list->endLoading(resultList.size() < all.size());
}

void XGDownLoadListViewController::open(const XGFileModel &file)
{
    const QString fileName = file.homeWorkName.isEmpty() ? "作业" : file.homeWorkName;
    navigation()->push(new XGPaparLookViewController(DownloadedPapers::pathOf(file.fileID), fileName));
}

void XGDownLoadListViewController::remove(int row)
{
    // The record goes first: if that fails, the row and the files both stay.
    if (!scheme.deleteFileAtIndex(resultList[row].ID))
        return hints::showError(text("downloads.notDeleted"));
    QDir(DownloadedPapers::mailFolderOf(DownloadedPapers::pathOf(resultList[row].fileID))).removeRecursively();
    // `resultList` still counts the deleted row here, so the next record moves up: 10 of 13 become
    // 10 of 12.
    showFirst(resultList.size());
}
