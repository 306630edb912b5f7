#pragma once

#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/lists/ListView.h"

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
        bool isOn = false;
        std::function<void(bool isOn)> switched = {};
    };
    struct Group {
        QList<Row> rows;
        QString title = {};
    };

    /// A row with a switch at its end. Who is told of a change sets the groups anew.
    static Row switchRow(const QString &title, bool isOn, std::function<void(bool isOn)> switched)
    {
        return {.title = title, .isOn = isOn, .switched = std::move(switched)};
    }

    /// It fills its parent. Rows are so many design points high.
    explicit MenuList(QWidget *parent, int rowHeight = 42);

    void setGroups(const QList<Group> &groups);
    /// Stands below the last group.
    Button *setButton(const QString &title, const ButtonLook &look, std::function<void()> tapped);

private:
    Row rowAt(Index index) const { return groups.value(index.section).rows.value(index.row); }

    QList<Group> groups;
};
