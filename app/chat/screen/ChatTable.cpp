#include "app/chat/screen/ChatTable.h"

#include "app/chat/rows/CPChatTimeCell.h"
#include "app/chat/rows/CPChatViewCell.h"
#include "app/common/Today.h"
#include "platform/ui/Touch.h"

namespace {

constexpr int nearEnd = 20;

}

ChatTable::ChatTable(QWidget *parent) : ListView(parent)
{
    setLook({.ground = ground, .row = ground, .lines = false, .highlights = false});
    rowCount = [this] { return dataSource.size(); };
    rowHeight = [this](int row) {
        const MessageModelPtr &model = dataSource[row].model;
        return model ? CPChatViewCell::heightFor(*model) : CPChatTimeCell::rowHeight;
    };
    kindAt = [this](Index index) {
        const MessageModelPtr &model = dataSource[index.row].model;
        return model ? CPChatViewCell::cellIdentifierForMessageModel(*model) : CPChatViewCell::kindCount;
    };
    CPChatViewCell::addKindsTo(*this, [this](int row) { return dataSource[row].model; });
    showRows<CPChatTimeCell>([this](int row, Label &cell) { cell.setText(dataSource[row].label()); });
    idOf = [this](Index index) {
        const MessageModelPtr &model = dataSource[index.row].model;
        return model ? QString::number(quintptr(model.get())) : dataSource[index.row].label();
    };
    onLongPress(this, [this](QPoint at) { return menuAt(at); });
    connect(this, &Scroller::scrolled, this, &ChatTable::noteScroll);
    connect(&Today::instance(), &Today::changed, this, &ListView::reload);
}

CPChatViewCell *ChatTable::cellOf(const CPMessagePtr &message) const
{
    return static_cast<CPChatViewCell *>(cellAt({0, dataSource.find(message)}));
}

void ChatTable::replace(QList<MessageModelPtr> models)
{
    // A model knows whether its voice is playing, so those that are shown stay.
    for (MessageModelPtr &model : models)
        if (const int row = dataSource.find(model->message); row >= 0)
            model = dataSource[row].model;
    const std::optional<Index> middle = follows ? std::nullopt : indexAt(rect().center());
    const int readRow = !middle ? -1 : middle->row + !dataSource[middle->row].model;
    const CPMessagePtr read = readRow < 0 ? nullptr : dataSource[readRow].model->message;
    const int below = read ? topOf({0, readRow}) - offset() : 0;

    dataSource.clear();
    dataSource.append(models);
    reload();
    if (const int row = dataSource.find(read); row >= 0)
        scrollToOffset(topOf({0, row}) - below, false);
    else
        scrollViewToBottom(false);
}

void ChatTable::append(const MessageModelPtr &model)
{
    const ChatRows::Range added = dataSource.append({model});
    if (added.count == 0)
        return;
    insertRows({0, added.first}, added.count);
    // A movement that began anew with each of many messages would never arrive.
    if (follows && !kinetic.isHeld())
        scrollViewToBottom(kinetic.state() != QAbstractAnimation::Running && isVisible());
}

void ChatTable::prepend(const QList<MessageModelPtr> &models)
{
    const int added = dataSource.prepend(models).count;
    insertRows({0, 0}, added);
    if (const ChatRows::Range gone = dataSource.removeRepeatedLabel(added); gone.count > 0)
        removeRows({0, gone.first}, gone.count);
    if (follows && !kinetic.isHeld())
        scrollViewToBottom(false);
}

void ChatTable::remove(const CPMessagePtr &message)
{
    if (const ChatRows::Range gone = dataSource.remove(message); gone.count > 0)
        removeRows({0, gone.first}, gone.count);
}

void ChatTable::reloadMessage(const CPMessagePtr &message)
{
    if (const int row = dataSource.find(message); row >= 0)
        reloadRow({0, row});
}

void ChatTable::scrollViewToBottom(bool animated)
{
    follows = true;
    scrollToEnd(animated);
}

// On the way down to the end the view still follows.
void ChatTable::noteScroll()
{
    const bool wentUp = offset() < std::exchange(offsetBefore, offset());
    follows = offset() >= lastOffset() - nearEnd || (follows && !wentUp);
}

void ChatTable::resizeEvent(QResizeEvent *event)
{
    const bool followed = follows;
    ListView::resizeEvent(event);
    if (followed)
        scrollViewToBottom(false);
}

std::function<void()> ChatTable::menuAt(QPoint at)
{
    const std::optional<Index> index = indexAt(at);
    if (!index || !dataSource[index->row].model)
        return {};
    return [this, model = dataSource[index->row].model] { emit menuWanted(model); };
}
