#pragma once

#include "platform/ui/lists/ListCell.h"

/// The row of a person, a group or a room: a round picture and a name.
class BaseTableViewCell : public ListCell
{
    Q_OBJECT

public:
    /// In the window as it is now.
    static int rowHeight();

    explicit BaseTableViewCell(QWidget *parent);

    /// The picture by its name; with an address, only until the one from there has come.
    void fill(const QString &name, const QString &picture, const QString &address = {});

protected:
    void resizeEvent(QResizeEvent *event) override;
};
