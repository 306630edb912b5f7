#pragma once

#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/ListView.h"

/// A few groups of rows, each of which leads somewhere or chooses something.
class MenuList : public ListView
{
    Q_OBJECT

public:
    struct Row {
        QString picture = {};
        QString title = {};
        std::function<void()> tapped = {}; // without it the row has no arrow
        QList<TextRun> detail = {};
        QString mark = {}; // a picture in place of the arrow
    };
    struct Group {
        QList<Row> rows;
        QString title = {};
    };

    /// It fills its parent. Rows are so many design points high.
    explicit MenuList(QWidget *parent, int rowHeight = 42);

    void setGroups(const QList<Group> &groups);
    /// Stands below the last group.
    Button *setButton(const QString &title, const ButtonLook &look, std::function<void()> tapped);

private:
    Row rowAt(Index index) const { return groups.value(index.section).rows.value(index.row); }

    QList<Group> groups;
};
