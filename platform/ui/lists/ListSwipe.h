#pragma once

#include "platform/ui/lists/ListLayout.h"

#include <QObject>
#include <QPoint>
#include <QPointer>

#include <optional>

class ListRow;
class ListView;

/// The swipe that uncovers a row's actions. One row at a time shows them; a touch anywhere else puts them away.
class ListSwipe : public QObject
{
    Q_OBJECT

public:
    explicit ListSwipe(ListView *list);

    /// What a swipe does, for a key: the first action gets the keys.
    void uncover(ListIndex index);

    /// False when nothing was uncovered.
    bool close();

    /// The list was reloaded: the row keeps its actions wherever it has moved, for as long as it is seen and they are
    /// the same.
    void followRow();

    /// Once the rows stand where they belong: where the actions have moved or gone, a press that is on its way was
    /// meant for what lay there.
    void guardRow();

    bool eventFilter(QObject *list, QEvent *event) override;

private:
    void open(ListIndex index);
    std::optional<ListIndex> indexAt(QPoint at) const;
    bool isOpen() const;

    ListView *list;
    QPointer<ListRow> row;
    std::optional<QPoint> place; // of the open row before the reload
    bool closing = false;        // by the touch that is under way
    bool hasChanged = false;     // the list, since the finger came down: another row may lie under it
};
