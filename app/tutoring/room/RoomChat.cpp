/*
 * Shows the chat as a list above an entry field, with its lines kept in one array that the list
 * reads back through callbacks. What the student types goes out through the shared manager and, if
 * that takes it, joins the array just as an incoming public message does; both ways meet in
 * receiveChatMessage. A row's height is measured from the same runs and style that its cell draws,
 * so the two must change together.
 */
#include "app/tutoring/room/RoomChat.h"

#include "classroom/ui/facade/BKBroadcastManager.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/lists/ListView.h"

#include <QTime>

namespace {

constexpr TextStyle lineStyle{.size = 12, .lines = 0};
constexpr int tallestLine = 999, longestLine = 1000; // a line shows no more, however much a peer sends

class OTOChatCell : public Label
{
public:
    explicit OTOChatCell(QWidget *parent) : Label({}, lineStyle, parent) {}
    void setContent(const ChatMessageInfo &line) { setRuns(line.runs()); }
};

QString chatString(const QString &text)
{
    return R"(<SPAN style="FONT-SIZE: 10pt; FONT-WEIGHT: normal; COLOR: #000000; FONT-STYLE: normal">)" + text
        + "</SPAN>";
}

}

QList<TextRun> ChatMessageInfo::runs() const
{
    return {{.text = senderName() + ':', .colour = colorWithRGBHex(messageType == Teacher ? 0xff602d : 0x3fb2ee)},
            {.text = message.text().left(longestLine)}};
}

int ChatMessageInfo::currentSizeWithWidth(int width) const
{
    // Rounded up, so that a fraction of a pixel doesn't cut the last line of text. A text that
    // measures 1200 gives 999, and its row is 1009 high with the margin added by rowHeight.
    return std::min(qCeil(textSize(runs(), lineStyle, width).height()), tallestLine);
}

RoomChat::RoomChat(QWidget *parent)
    : Panel({.fill = colorWithRGBHex(0xedeeee)}, parent), chatTableView(new ListView(this)),
      inputTextField(new TextField("请输入...", this))
{
    chatTableView->setLook({.ground = theme::clear, .row = theme::clear, .lines = false, .highlights = false});
    chatTableView->rowCount = [this] { return int(chatMessageArray.size()); };
    chatTableView->rowHeight = [this](int row) {
        return chatMessageArray[row].currentSizeWithWidth(chatTableView->width()) + 10;
    };
    chatTableView->showRows<OTOChatCell>(
        [this](int row, OTOChatCell &cell) { cell.setContent(chatMessageArray[row]); });

    inputTextField->setFont(theme::font(12));
    inputTextField->setBorder(theme::white, 15);
    connect(inputTextField, &TextField::returnPressed, this, &RoomChat::textFieldShouldReturn);
    connect(&delegate, &BKBroadcastChatDelegate::didReceivePublicMessage, this,
            [this](const BKChatMessage &message) { receiveChatMessage(message, ChatMessageInfo::Teacher); });
}

void RoomChat::resizeEvent(QResizeEvent *)
{
    chatTableView->setGeometry(5, 0, width() - 10, height() - 40);
    // Row heights depend on the list's width, so they are measured again after each change of
    // size.
    chatTableView->reload();
    inputTextField->setGeometry(5, height() - 35, width() - 10, 30);
}

// The field keeps the keyboard, which covers nothing here.
void RoomChat::textFieldShouldReturn()
{
    const QString text = inputTextField->text();
    if (text.isEmpty())
        return;
    // The text is escaped for the rich form only: "a<b" is sent there as "a&lt;b", or it would be
    // read as markup.
    const BKChatMessage message(text, chatString("<SPAN>" + text.toHtmlEscaped() + "</SPAN>"));
    // A message that is not taken stays in the field, to be sent again, and doesn't appear in the
    // list.
    if (!BKBroadcastManager::sharedBroadcastManager().sendMessageToPublic(message))
        return;
    receiveChatMessage(message, ChatMessageInfo::Student);
    inputTextField->clear();
}

void RoomChat::receiveChatMessage(const BKChatMessage &message, ChatMessageInfo::Type messageType)
{
    chatMessageArray.append({messageType, message, QTime::currentTime().toString("HH:mm:ss")});
    // The array grows first, because the list reads its count and rows from it: the first message
    // is inserted as row 0 when the count is already 1.
    chatTableView->insertRows({0, int(chatMessageArray.size()) - 1});
    chatTableView->scrollToEnd();
}
