#include "platform/ui/Newcomer.h"

#include <QApplication>
#include <QWidget>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto look = 250ms;
constexpr int looksToNotice = 3, looksAtExpected = 2;

// Stands in the view for as long as that is new. The time begins when the view is painted, which it is not on a
// minimised window, and passes in steps: a window that hangs hears afterwards what was pressed meanwhile.
class Newcomer : public QObject
{
public:
    Newcomer(QWidget *newView, int looks) : QObject(newView), looks(looks), view(newView)
    {
        qApp->installEventFilter(this);
        view->update();
        for (QWidget *part : view->findChildren<QWidget *>()) // one that hides its ground is painted by itself
            part->update();
    }

    // The view itself is not painted where others cover all of its ground.
    bool eventFilter(QObject *painted, QEvent *event) override
    {
        const auto *part = event->type() == QEvent::Paint ? qobject_cast<QWidget *>(painted) : nullptr;
        if (part && (part == view || view->isAncestorOf(part))) {
            qApp->removeEventFilter(this);
            startTimer(look, Qt::PreciseTimer); // who taps each 0.6 s is just in time
        }
        return false;
    }

private:
    void timerEvent(QTimerEvent *) override
    {
        if (--looks == 0)
            deleteLater();
    }

    int looks; // that are still to come
    QWidget *view;
};

QObject *newcomerIn(const QWidget *view)
{
    const QObjectList &children = view->children();
    const auto found = std::ranges::find_if(children, [](QObject *child) { return dynamic_cast<Newcomer *>(child); });
    return found == children.end() ? nullptr : *found;
}

}

void letBeSeen(QWidget *view, bool isExpected)
{
    delete newcomerIn(view);
    new Newcomer(view, isExpected ? looksAtExpected : looksToNotice);
}

void guardPlaceOf(QWidget *leaving)
{
    QWidget *window = leaving->window();
    if (!leaving->isVisible() || window->isMinimized())
        return;
    auto *place = new QWidget(window);
    place->setGeometry({leaving->mapTo(window, QPoint()), leaving->size()});
    // Above the screens, and not above what lies over the one that goes, as a call may.
    while (leaving->parentWidget() != window)
        leaving = leaving->parentWidget();
    place->stackUnder(leaving);
    place->show();
    QObject::connect(new Newcomer(place, looksToNotice), &QObject::destroyed, place, &QObject::deleteLater);
}

bool canHaveBeenSeen(const QWidget *view)
{
    while (view && !newcomerIn(view))
        view = view->parentWidget();
    return !view;
}
