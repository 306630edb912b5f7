/*
 * Holds what the steps of the picker share: the label with the path so far, the list, and the
 * loading of its entries. A subclass starts its request in loadDataList(), the entries arrive in
 * showEntries(), and a tap stores the name before calling the subclass's choose(). The names
 * travel between steps through the settings, the ids through SchoolPath. Area lists come from a
 * stored file when there is a usable one, otherwise from the service.
 */
#include "app/account/profile/SchoolPickerStep.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/XGNoDataView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/SchoolPrompt.h"
#include "platform/base/PropertyList.h"
#include "platform/base/Texts.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QFile>

namespace {

// Indexed by Level, so the order here must stay that of the enum.
constexpr const char *nameKeys[] = {keys::schoolProvince, keys::schoolCity, keys::schoolCounty, keys::school};

bool hasEntries(const QVariant &list) { return !list.toList().isEmpty() || !list.toMap().isEmpty(); }

class ChooseSchoolTableViewCell : public ListCell
{
public:
    explicit ChooseSchoolTableViewCell(QWidget *parent) : ListCell(parent) { setArrow(true); }
};

}

SchoolPickerStep::SchoolPickerStep(Level own, const SchoolPath &soFar) : path(soFar), level(own)
{
    setTitle("学校选择");
    setBackground(theme::background);
}

void SchoolPickerStep::viewDidLoad()
{
    choosedLabel = new Label({}, {.size = 14, .colour = theme::accent}, this);
    place(choosedLabel, [this] { return QRect(theme::margin, 0, width() - 2 * theme::margin, pathHeight); });
    tableView = new ListView(this);
    place(tableView, [this] { return rect().adjusted(0, pathHeight, 0, 0); });
    tableView->setLook({.ground = theme::background});
    tableView->rowCount = [this] { return int(dataSource.size()); };
    tableView->showRows<ChooseSchoolTableViewCell>(
        [this](int row, ListCell &cell) { cell.setTitle(dataSource[row].name); });
    tableView->tapped = [this](int row) {
        const Entry entry = dataSource[row];
        // Stored before choose(), because the next step builds its path label from the settings.
        settings().set(nameKeys[int(level)], entry.name);
        choose(entry);
    };
    // Comes last, since a stored list is shown within this call and needs the table ready.
    loadDataList();
}

// The path is rebuilt at each appearance, so it also shows the step's own choice after coming back
// from a later step.
void SchoolPickerStep::viewWillAppear() { showPath(); }

void SchoolPickerStep::viewRemoved()
{
    // Each step clears its own name when it goes, so the labels of earlier steps do not show an
    // abandoned choice.
    settings().remove(nameKeys[int(level)]);
    // The prompt would lead whoever went back from it straight here again.
    if (path.reg && level == Level::Province)
        SchoolPrompt::putOff();
}

void SchoolPickerStep::showPath()
{
    QStringList names;
    // Takes the names up to and including this step: the city step is level 1 and reads the first
    // two keys.
    for (const char *key : std::span(nameKeys).first(int(level) + 1))
        names.append(settings().text(key));
    // A name may be missing in the middle, as the city is for a municipality.
    names.removeAll("");
    choosedLabel->setText(names.isEmpty() ? "北京" : names.join(' '));
}

void SchoolPickerStep::loadAreas(const AreaList &areas, qint64 region_id)
{
    const auto show = [=, this](const QVariant &all) {
        // With a parent the list is a map from the parent's id as text to its rows, so city 110100
        // is looked up as "110100". A parent that is not in the map gives no rows, and the empty
        // note shows.
        const QVariant rows = region_id ? all.toMap()[QString::number(region_id)] : all;
        showEntries(entriesOf(rows, "region_name", "region_id"), text("school.noAreas"));
    };
    const QString file = VUDFileHelper::filePath(areas.file);
    // Without the flag the file is removed, so the read below finds nothing and the list is
    // fetched.
    if (!settings().boolean(areas.flag))
        QFile::remove(file);
    if (const QVariant stored = propertylist::read(file).value_or(QVariant()); hasEntries(stored))
        return show(stored);
    (api().*areas.fetch)(loading([=](const QVariant &results) {
        // The flag is set only if the list has entries and the file was written; otherwise the
        // next visit fetches again. The list is shown in either case.
        settings().set(areas.flag, hasEntries(results) && propertylist::write(file, results));
        show(results);
    }));
}

Completion SchoolPickerStep::loading(std::function<void(const QVariant &)> loaded)
{
    showHud("数据加载中...");
    return {this, [=, this](const Reply &reply) {
                hideHud();
                // Without a province nothing leads on, so an empty list of them is a failure too.
                if (reply.isAccepted() && (level == Level::School || hasEntries(reply.results())))
                    return loaded(reply.results());
                hints::showError("加载失败");
                // Trying again goes through the subclass's loadDataList(), so the whole load is
                // repeated with the same path.
                tableView->setEmptyView(XGNoDataView::retrying([this] { loadDataList(); }));
            }};
}

QList<SchoolPickerStep::Entry> SchoolPickerStep::entriesOf(const QVariant &rows, const char *name, const char *id)
{
    QList<Entry> entries;
    for (const QVariant &row : rows.toList())
        if (const QVariantMap record = row.toMap(); !record[name].toString().isEmpty())
            entries.append({record[name].toString(), integerForm(record[id])});
    return entries;
}

void SchoolPickerStep::showEntries(const QList<Entry> &entries, const QString &emptyNote)
{
    dataSource = entries;
    // Replaces a retry view left by an earlier failure, so an empty result now shows its own note.
    tableView->setEmptyView(new XGNoDataView("nodata_school", emptyNote));
    tableView->reload();
    tableView->scrollToOffset(0, false);
}
