#include "app/chat/tab/ChatroomDetailViewController.h"

#include "app/common/views/ContactView.h"
#include "app/session/People.h"
#include "messaging/Chirpa.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Layout.h"

namespace {

enum Section { Members, Facts };
constexpr int columns = 5, side = 60;

// One line of the grid, so that a full room costs only the lines in view.
class MemberLine : public QWidget
{
public:
    explicit MemberLine(QWidget *parent) : QWidget(parent)
    {
        for (int column = 0; column < columns; ++column) {
            members[column] = new ContactView(this);
            place(members[column], [this, column] {
                const int step = (width() - 2 * theme::gap - side) / (columns - 1);
                return QRect(theme::gap + column * step, (height() - side) / 2, side, side);
            });
        }
    }

    void fill(const QStringList &usernames)
    {
        People::shared().want(usernames);
        for (int column = 0; column < columns; ++column) {
            members[column]->setVisible(column < usernames.size());
            People::shared().show(usernames.value(column), *members[column]);
        }
    }

private:
    std::array<ContactView *, columns> members;
};

struct Fetched {
    CPChatroomPtr room;
    QStringList occupants;
};

std::optional<Fetched> fetch(const QString &id)
{
    CPChatroomManager &rooms = Chirpa::sharedInstance().chatrooms;
    const CPChatroomResult room = rooms.fetchChatroomInfo(id);
    if (room.error)
        return {};
    const auto people = rooms.fetchOccupantsForChatroom(room.value->chatroomId(), {}, -1);
    return people.error ? std::nullopt : std::optional(Fetched{room.value, people.value.list});
}

}

ChatroomDetailViewController::ChatroomDetailViewController(const QString &chatroomId)
    : chatroomId(chatroomId), chatroom(CPChatroom::chatroomWithId(chatroomId))
{
}

void ChatroomDetailViewController::viewDidLoad()
{
    list = new ListView(this);
    connect(&People::shared(), &People::changed, list, &ListView::reload);
    place(list, [this] { return rect(); });
    list->setLook({.ground = theme::background, .highlights = false});
    list->sectionCount = [] { return 2; };
    list->sectionHeight = [](int) { return theme::gap; };
    list->rowsIn = [this](int section) {
        return section == Members ? int(occupants.size() + columns - 1) / columns : 3;
    };
    list->heightAt = [](ListIndex index) { return index.section == Members ? side + 2 * theme::gap : 50; };
    list->kindAt = [](ListIndex index) { return index.section; };
    list->showRows<MemberLine>([this](int row, MemberLine &line) { line.fill(occupants.mid(row * columns, columns)); });
    list->showRows<ListCell>([this](int row, ListCell &cell) { showFact(row, cell); });
    list->reload();
    fetchChatroomInfo();
}

void ChatroomDetailViewController::fetchChatroomInfo()
{
    const auto show = [this](const std::optional<Fetched> &fetched) {
        if (!fetched)
            return showHint(text("chatroom.fetchInfoFail"));
        chatroom = fetched->room;
        occupants = fetched->occupants;
        setTitle(chatroom->chatroomSubject());
        list->reload();
    };
    inBackground([id = chatroomId] { return fetch(id); }, this, withHud(text("loadData"), show));
}

void ChatroomDetailViewController::showFact(int row, ListCell &cell) const
{
    const std::pair<const char *, QString> facts[] = {
        {"chatroom.id", chatroomId},
        {"chatroom.description", chatroom ? chatroom->chatroomDescription() : QString()},
        {"chatroom.occupantCount",
         QString("%1 / %2").arg(occupants.size()).arg(chatroom ? chatroom->chatroomMaxOccupantsCount() : 0)},
    };
    cell.setTitle(text(facts[row].first));
    cell.setDetail(facts[row].second);
}
