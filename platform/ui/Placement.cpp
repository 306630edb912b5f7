#include "platform/ui/Placement.h"

#include <QEvent>
#include <QWidget>

#include <map>

namespace {

// By the order of placing, so that a parent has its size before its children ask for it.
std::map<quint64, Placement *> &placements()
{
    static std::map<quint64, Placement *> all;
    return all;
}

quint64 nextNumber = 0;

}

Placement::Placement(QWidget *placed) : QObject(placed), view(placed), number(nextNumber++)
{
    placements().emplace(number, this);
    if (QWidget *parent = view->parentWidget())
        parent->installEventFilter(this);
}

Placement::~Placement() { placements().erase(number); }

Placement &Placement::of(QWidget *view)
{
    auto *placement = view->findChild<Placement *>({}, Qt::FindDirectChildrenOnly);
    return placement ? *placement : *new Placement(view);
}

void Placement::follow(std::function<QRect()> wanted)
{
    frame = std::move(wanted);
    update();
}

void Placement::updateAll()
{
    // A frame's change may place or delete other views: the walk goes by number, not by iterator.
    auto &all = placements();
    for (auto next = all.begin(); next != all.end();) {
        const quint64 number = next->first;
        next->second->update();
        next = all.upper_bound(number);
    }
}

bool Placement::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        update();
    return false;
}

void Placement::update() { view->setGeometry(frame()); }
