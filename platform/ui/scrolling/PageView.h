#pragma once

#include "platform/ui/scrolling/Scroller.h"

#include <QHash>

#include <functional>

/// Pages side by side or one below the other, of which one is shown: a swipe turns to the next. Only the shown page and
/// its neighbours are kept.
class PageView : public Scroller
{
    Q_OBJECT

public:
    explicit PageView(QWidget *parent = nullptr, Qt::Orientation axis = Qt::Horizontal);

    std::function<int()> pageCount;
    std::function<QWidget *(int page)> makePage;

    /// Whether the drag that begins may turn the page, or is of use in it. Unset: it may.
    std::function<bool()> mayTurn;

    /// Makes the pages anew.
    void reload();
    /// For another number of pages: those that are kept stay as they are.
    void recount();
    void turnTo(int page, bool animated = true);
    int current() const { return page; }

    bool scrollByKey(int key) override;

    /// The page's widget; null when it is not kept.
    QWidget *pageAt(int number) const { return pages.value(number); }

signals:
    void turned(int page);

protected:
    void arrange() override;
    void resizeEvent(QResizeEvent *event) override;

private:
    int count() const { return pageCount ? pageCount() : 0; }

    QHash<int, QWidget *> pages;
    int page = 0;
    int touched = 0;          // the page on which the finger came down
    bool isMeasuring = false; // the offset is still that of another size, and would take the page that is seen away
};
