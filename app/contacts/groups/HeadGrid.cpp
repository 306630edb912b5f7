#include "app/contacts/groups/HeadGrid.h"

#include "app/common/views/ContactView.h"
#include "app/contacts/people/Engine.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int columns = 5;
constexpr int above = 5, below = 15;

}

HeadGrid::HeadGrid(QWidget *parent) : QWidget(parent), addButton(new Button({}, plainButton, this))
{
    theme::setGround(*this, theme::white);
    addButton->setPicture("group_participant_add");
    addButton->setAccessibleName(text("group.create.addOccupant"));
    addButton->hide();
    connect(addButton, &Button::clicked, this, [this] { add(); });
    connect(&People::shared(), &People::changed, this, [this] { arrange(true); });
}

void HeadGrid::setPeople(const QStringList &usernames)
{
    if (std::exchange(people, usernames) != people)
        forgetPress(this);
    arrange(true);
}

void HeadGrid::setAdding(std::function<void()> action)
{
    add = std::move(action);
    addButton->setVisible(bool(add));
    arrange(true);
}

void HeadGrid::setEditing(bool editing)
{
    isEditing = editing;
    arrange(true);
}

QString HeadGrid::personAt(QPoint at) const
{
    for (const ContactView *head : heads)
        if (!head->isHidden() && head->geometry().contains(at))
            return people.value(head->index);
    return {};
}

int HeadGrid::side() const { return std::max(1, (width() - 2 * theme::gap) / columns); }

QRect HeadGrid::frameOf(int index) const
{
    return {theme::gap + index % columns * side(), above + index / columns * side(), side(), side()};
}

void HeadGrid::arrange(bool anew)
{
    const int count = int(people.size()), places = count + bool(add);
    if (anew) {
        resize(width(), places ? frameOf(places - 1).bottom() + below : 0);
        addButton->setGeometry(frameOf(count).adjusted(side() / 12, side() / 6, -side() / 12, 0));
    }
    // A head keeps its view for as long as it is in sight.
    const int first = std::max(0, (-y() - above) / side()) * columns;
    const int inSight = (screenSize().height() / side() + 2) * columns;
    while (heads.size() < std::min(inSight, count)) {
        heads << new ContactView(this);
        makeReachable(heads.last());
        heads.last()->deleteContact = [this](int index) { deleteContact(people.value(index)); };
        anew = true;
    }
    for (int index = first; index < first + heads.size(); ++index) {
        ContactView &head = *heads[index % heads.size()];
        if (index < count && (anew || head.isHidden() || head.index != index))
            fill(head, index);
        head.setVisible(index < count);
    }
}

void HeadGrid::fill(ContactView &head, int index)
{
    head.index = index;
    head.setGeometry(frameOf(index));
    head.setEditing(isEditing && !isOwnUsername(people[index]));
    People::shared().want({people[index]});
    People::shared().show(people[index], head);
}
