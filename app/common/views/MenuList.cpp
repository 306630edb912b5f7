/*
 * Shows groups of rows as the sections of a list view. The constructor gives the list functions
 * that look into groups at each call, so setGroups() only replaces the data and calls reload().
 * One kind of cell serves for all rows, and the fields of a row decide whether its switch, mark or
 * arrow is seen.
 */
#include "app/common/views/MenuList.h"

#include "platform/ui/controls/Switch.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int markSide = 22;
constexpr int titledGap = 40;
constexpr int buttonHeight = 46, buttonGap = 24;

class MenuCell : public ListCell
{
public:
    explicit MenuCell(QWidget *parent) : ListCell(parent)
    {
        place(mark, [this] {
            return QRect(width() - theme::margin - markSide, (height() - markSide) / 2, markSide, markSide);
        });
        place(toggle, [this] {
            const int wide = toggle->sizeHint().width();
            return QRect(width() - theme::margin - wide, 0, wide, height());
        });
        // By value: the action may fill this cell anew.
        connect(toggle, &Switch::clicked, this, [this](bool isOn) {
            const auto action = switched;
            action(isOn);
        });
    }

    void fill(const MenuList::Row &row)
    {
        setPicture(row.picture);
        setTitle(row.title);
        detail()->setRuns(row.detail);
        mark->setPicture(row.mark);
        switched = row.switched;
        // A row without this action hides its switch, so that a click cannot reach an empty
        // function.
        toggle->setVisible(bool(switched));
        toggle->setChecked(row.isOn);
        toggle->setAccessibleName(row.title);
        // The mark and the arrow share the end of the row, so a mark suppresses the arrow.
        setArrow(row.tapped && row.mark.isEmpty());
    }

private:
    PictureView *mark = new PictureView(this);
    Switch *toggle = new Switch(this);
    std::function<void(bool)> switched;
};

}

MenuList::MenuList(QWidget *parent, int designHeight) : ListView(parent)
{
    setLook({.ground = theme::background});
    // The parent is read here and at each later layout, so it must not be null.
    place(this, [parent] { return parent->rect(); });
    sectionCount = [this] { return int(groups.size()); };
    // value() answers with an empty group for a section out of range, which then has no title and
    // no rows.
    sectionTitle = [this](int section) { return groups.value(section).title; };
    sectionHeight = [this](int section) { return sectionTitle(section).isEmpty() ? theme::gap : titledGap; };
    rowsIn = [this](int section) { return int(groups.value(section).rows.size()); };
    // Scales from a design 320 points wide: 42 becomes about 49 on a screen of 375. Multiplying
    // first keeps the division from losing the fraction early.
    heightAt = [designHeight](Index) { return designHeight * screenSize().width() / 320; };
    showRows<MenuCell>([this](Index index, MenuCell &cell) { cell.fill(rowAt(index)); });
    // A press on a switch that turns by itself meanwhile would turn it back.
    idOf = [this](Index index) { return rowAt(index).title + QString::number(rowAt(index).isOn); };
    tappedAt = [this](Index index) {
        // The row is a copy, so its action stays alive even if it calls setGroups() and replaces
        // the list it came from.
        if (const Row row = rowAt(index); row.tapped)
            row.tapped();
    };
}

void MenuList::setGroups(const QList<Group> &wanted)
{
    groups = wanted;
    reload();
}

Button *MenuList::setButton(const QString &title, const ButtonLook &look, std::function<void()> tapped)
{
    auto *ground = new QWidget;
    // The ground is 94 high: the button's 46 and a gap of 24 above and below it.
    ground->resize(width(), buttonHeight + 2 * buttonGap);
    auto *button = new Button(title, look, ground);
    connect(button, &Button::clicked, this, std::move(tapped));
    place(button, [ground] { return ground->rect().adjusted(theme::margin, buttonGap, -theme::margin, -buttonGap); });
    setFooter(ground);
    return button;
}
