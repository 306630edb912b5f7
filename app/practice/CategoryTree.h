#pragma once

#include "app/basicdata/RADataObject.h"
#include "platform/ui/lists/ListView.h"

#include <QSet>

/// Chapters or knowledge points as a tree whose nodes a tap unfolds.
class CategoryTree : public ListView
{
    Q_OBJECT

public:
    explicit CategoryTree(QWidget *parent);

    /// Nodes as the reference tables hold them: "id", "displayName" and the children in "list".
    void showNodes(const QVariantList &nodes);

private:
    void toggle(int row);
    void appendRows(const QList<RADataObject> &nodes);
    void showUnfolded();

    QList<RADataObject> roots;
    QList<RADataObject> rows;
    QSet<qint64> unfolded;
};
