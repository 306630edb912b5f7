#pragma once

#include "platform/ui/FocusRing.h"
#include "platform/ui/lists/ListLayout.h"

class ListView;

/// The row that a list's keys are for, and the line around it. The arrows and the page keys move it.
class ListMark : public FocusRing
{
public:
    ListMark(ListView *list, const ListLayout &layout);

    /// Moves as a key says; false when the key is for something else.
    bool obeyKey(int key);

    /// The Tab key has led here: marks a row that is seen, the last one when it came from below.
    void enter(bool fromBelow);

    /// Where in the list the row stands that is marked, or would be when the Tab key leads here.
    QRect cursor() const;

    /// The list was reloaded: the marked row may have another number by now.
    void followRow();

    /// Stands around its row, wherever that has scrolled.
    void arrange();

    ListIndex index{-1, -1};

private:
    struct Span {
        int start, end;
    };

    int place(bool fromBelow = false) const;
    int next(int from, int way) const;
    int nextPage(int from, int way) const;
    Span spanOf(int place) const;
    Span rowSpan(int place) const;
    bool isTall(Span span) const;
    bool hidesMore(int place, int key) const;
    int offsetFor(int place) const;
    void moveTo(int place);

    ListView *list;
    const ListLayout &layout;
    QString id; // of what the marked row stands for
};
