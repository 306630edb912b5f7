#pragma once

#include "app/chat/screen/ChatRows.h"
#include "platform/ui/lists/ListView.h"

class CPChatViewCell;

/// Shows the rows of a chat. What is being read stays in place whatever comes or goes; only a view that is at the end
/// follows new messages.
class ChatTable : public ListView
{
    Q_OBJECT

public:
    static constexpr QColor ground{248, 248, 248};

    explicit ChatTable(QWidget *parent);

    const ChatRows &rows() const { return dataSource; }

    /// Null while the message is out of view.
    CPChatViewCell *cellOf(const CPMessagePtr &message) const;

    /// In place of all that it had.
    void replace(QList<MessageModelPtr> models);
    void append(const MessageModelPtr &model);
    void prepend(const QList<MessageModelPtr> &models);
    void remove(const CPMessagePtr &message);
    void reloadMessage(const CPMessagePtr &message);

    void scrollViewToBottom(bool animated);
    /// Whether older messages would soon be seen.
    bool isNearTop() const { return offset() < height() / 2; }

signals:
    /// A finger rests on its row, or the other mouse button was pressed there.
    void menuWanted(const MessageModelPtr &model);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    std::function<void()> menuAt(QPoint at);
    void noteScroll();

    ChatRows dataSource;
    bool follows = true;
    int offsetBefore = 0;
};
