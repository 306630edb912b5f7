#pragma once

#include <QObject>
#include <QPointer>

class ListRow;
class ListView;

/// The swipe that uncovers a row's actions. One row at a time shows them; a touch anywhere else puts them away.
class ListSwipe : public QObject
{
    Q_OBJECT

public:
    explicit ListSwipe(ListView *list);
    void close();

private:
    void open(QPoint at);
    bool isOnActions(QPoint at) const;

    ListView *list;
    QPointer<ListRow> row;
    bool closing = false; // by the touch that is under way
};
