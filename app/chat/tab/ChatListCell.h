#pragma once

#include <QWidget>

class Badge;
class Label;
class PictureView;
struct ConversationSummary;

/// The row of a conversation: its picture with the unread count, its name, and its latest message with the time.
class ChatListCell : public QWidget
{
    Q_OBJECT

public:
    static int rowHeight();

    explicit ChatListCell(QWidget *parent);

    void fill(const ConversationSummary &summary);

protected:
    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    void arrange();

    PictureView *const picture;
    Label *const name;
    Label *const detailMsg;
    Label *const time;
    Badge *const unreadCount;
};
