/*
 * Shows papers in two-line cells, the name above and year, area, source and topic below. The
 * caller's fetch supplies the entries, asked for in pages of 15.
 */
#include "app/practice/PaperList.h"

#include "app/common/views/TwoLineCell.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

PaperList::PaperList(Fetch fetch, QWidget *parent) : PagedList(15, std::move(fetch), parent)
{
    setEmptyNote("nodata_document", text("practice.noPapers"));
    rowHeight = [](int) { return TwoLineCell::rowHeight; };
    showRows<TwoLineCell>([this](int row, TwoLineCell &cell) {
        const QVariantMap paper = entry(row);
        cell.fill(paper["paper_name"].toString(),
                  {paper["paper_year"].toString(), paper["paper_area"].toString(), paper["source"].toString(),
                   paper["sys_topic"].toString()});
    });
    // Whichever row is tapped, the same notice appears, so the index is ignored.
    tapped = [this](int) { Alert{.message = text("practice.noAnswering")}.show(this); };
}
