#pragma once

#include "classroom/ui/facade/delegates/BKBroadcastChatDelegate.h"
#include "platform/ui/TextStyle.h"
#include "platform/ui/controls/Panel.h"

class ListView;
class TextField;

/// One line of a lesson's chat.
struct ChatMessageInfo {
    enum Type { Teacher = 1, Student = 3 };

    QString senderName() const { return messageType == Teacher ? "老师" : "学生"; }
    QList<TextRun> runs() const;
    int currentSizeWithWidth(int width) const;

    Type messageType;
    BKChatMessage message;
    QString receiveTime;
};

/// The tutoring room's chat panel. What the student writes goes to all in the room; what they write is the teacher's.
class RoomChat : public Panel
{
    Q_OBJECT

public:
    explicit RoomChat(QWidget *parent);

    BKBroadcastChatDelegate delegate;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void textFieldShouldReturn();
    void receiveChatMessage(const BKChatMessage &message, ChatMessageInfo::Type messageType);

    QList<ChatMessageInfo> chatMessageArray;
    ListView *chatTableView;
    TextField *inputTextField;
};
