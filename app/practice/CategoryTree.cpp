/*
 * Turns nested maps of nodes into a list that folds and unfolds on tap. showNodes builds the whole
 * tree in roots, while unfolded holds the IDs of open nodes. From these two, showUnfolded rebuilds
 * rows, the flat list that the cells read by index.
 */
#include "app/practice/CategoryTree.h"

#include "app/basicdata/RATableViewCell.h"
#include "app/common/views/XGNoDataView.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

namespace {

// Gives each generation its depth: roots passed in at 0 have children at 1. A node without "list"
// gets no children, which ends the recursion.
QList<RADataObject> nodesOf(const QVariantList &items, qint64 level)
{
    QList<RADataObject> nodes;
    for (const QVariant &item : items) {
        RADataObject node = RADataObject::initWithItem(item.toMap());
        node.level = level;
        node.children = nodesOf(item.toMap()["list"].toList(), level + 1);
        nodes.append(node);
    }
    return nodes;
}

QColor colourOf(qint64 level) { return colorWithHexString(level == 1 ? "01c8c8" : level == 2 ? "029c9c" : ""); }

}

CategoryTree::CategoryTree(QWidget *parent) : ListView(parent)
{
    setLook({.lines = false, .highlights = false});
    setEmptyView(new XGNoDataView("nodata_practice", text("practice.noTree")));
    rowCount = [this] { return int(rows.size()); };
    rowHeight = [](int) { return RATableViewCell::rowHeight; };
    showRows<RATableViewCell>([this](int row, RATableViewCell &cell) {
        const RADataObject &node = rows[row];
        const qsizetype children = node.children.size();
        cell.setupWithTitle({.title = node.name,
                             .detailText = children ? text("Number of children %@").arg(children) : QString(),
                             .childrenCount = children,
                             .level = int(node.level),
                             .isFolded = !unfolded.contains(node.ID)});
        cell.setColour(colourOf(node.level));
        cell.additionButtonTapAction = [this] { Alert{.message = text("practice.noAnswering")}.show(this); };
    });
    tapped = [this](int row) { toggle(row); };
}

void CategoryTree::showNodes(const QVariantList &nodes)
{
    roots = nodesOf(nodes, 0);
    unfolded.clear();
    showUnfolded();
    scrollToOffset(0, false);
}

void CategoryTree::toggle(int row)
{
    // remove returns true for an open node, which folds it. IDs of open descendants stay in the
    // set, so they reappear open with their parent.
    if (const qint64 id = rows[row].ID; !unfolded.remove(id))
        unfolded.insert(id);
    showUnfolded();
}

void CategoryTree::showUnfolded()
{
    rows.clear();
    appendRows(roots);
    reload();
}

// Adds each node before its children. With A open over B and C, and D beside A, rows become A, B,
// C, D.
void CategoryTree::appendRows(const QList<RADataObject> &nodes)
{
    for (const RADataObject &node : nodes) {
        rows.append(node);
        if (unfolded.contains(node.ID))
            appendRows(node.children);
    }
}
