/*
 * Builds, measures and lays out the rows of messages. The table of kinds joins each bubble class's
 * measuring function with a cell class made for it, and cellIdentifierForMessageModel() gives the
 * index into it. heightFor() works from the model alone, with no widget. setMessageModel() fills a
 * cell in a fixed order: the bubble's size, its model, the status, and last the places, which
 * depend on that size.
 */
#include "app/chat/rows/CPChatViewCell.h"

#include "app/chat/rows/CPChatAudioBubbleView.h"
#include "app/chat/rows/CPChatLocationBubbleView.h"
#include "app/chat/rows/CPChatTextBubbleView.h"
#include "app/chat/rows/CPChatVideoBubbleView.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"

namespace {

constexpr int headSide = 40;
constexpr int top = 8;
constexpr int gap = 5;
constexpr int belowName = 25;
constexpr int statusSide = 20;

using ModelAt = std::function<MessageModelPtr(int row)>;

// The bubble is made without a parent because the cell is not constructed yet at that point; the
// constructor of CPChatViewCell adopts it.
template <typename Bubble>
struct CellWith : CPChatViewCell {
    explicit CellWith(QWidget *parent) : CPChatViewCell(parent, new Bubble(nullptr)) {}
};

struct Kind {
    QSize (*bubbleSize)(const MessageModel &);
    void (*addTo)(ListView &, const ModelAt &);
};

// Ties a bubble class to its measuring and its cell. The row filler holds its own copy of modelAt,
// so it can be called after addKindsTo() has returned.
template <typename Bubble>
constexpr Kind kindOf{&Bubble::sizeFor, [](ListView &list, const ModelAt &modelAt) {
                          list.showRows<CellWith<Bubble>>(
                              [modelAt](int row, CPChatViewCell &cell) { cell.setMessageModel(modelAt(row)); });
                      }};

// In the order of the body types.
constexpr Kind kinds[CPChatViewCell::kindCount] = {kindOf<CPChatTextBubbleView>, kindOf<CPChatImageBubbleView>,
                                                   kindOf<CPChatVideoBubbleView>, kindOf<CPChatLocationBubbleView>,
                                                   kindOf<CPChatAudioBubbleView>};

QSize bubbleSize(const MessageModel &model)
{
    return kinds[CPChatViewCell::cellIdentifierForMessageModel(model)].bubbleSize(model);
}

}

void CPChatViewCell::addKindsTo(ListView &list, const ModelAt &modelAt)
{
    // showRows() is given no number, so the order of these calls has to stay that of the table.
    for (const Kind &kind : kinds)
        kind.addTo(list, modelAt);
}

int CPChatViewCell::cellIdentifierForMessageModel(const MessageModel &model)
{
    // Body types count from 1 here: type 1 gives index 0, the text, and type 5 gives 4, the voice
    // message. Higher ones have no bubble of their own and share the text's, which shows a note
    // for them.
    return int(model.type) <= kindCount ? int(model.type) - 1 : 0;
}

int CPChatViewCell::heightFor(const MessageModel &model)
{
    // A single line's bubble is higher than its text needs, and takes that from the room below it.
    const bool isText = cellIdentifierForMessageModel(model) == 0;
    const int bubble = isText ? int(model.size.height()) + 16 : bubbleSize(model).height();
    // For a text 17 high the bubble counts as 33. Without a name the row is max(50, 33 + 25) + 8 =
    // 66 high, with one max(70, 58) + 8 = 78. A named bubble starts at 25 instead of 8 and takes
    // up most of the room that an unnamed one leaves below.
    return std::max(model.isNamed() ? 70 : 50, bubble + belowName) + top;
}

CPChatViewCell::CPChatViewCell(QWidget *parent, CPChatBaseBubbleView *bubble)
    : QWidget(parent), bubbleView(bubble), headImageView(new PictureView(this)),
      nameLabel(new Label({}, {.size = 12, .colour = theme::faint}, this)), activtiy(new Spinner(theme::faint, this)),
      retryButton(new Button({}, {.fill = theme::clear}, this)),
      hasRead(new Label(text("hasRead"), {.size = 12, .colour = theme::faint}, this))
{
    bubbleView->setParent(this);
    headImageView->setFit(PictureView::Fit::Filling);
    headImageView->setRadius(headSide / 2);
    activtiy->resize(statusSide, statusSide);
    hasRead->resize(hasRead->sizeHint().width(), statusSide);
    // The button reaches 5 beyond its picture on each side, which gives a larger place to tap.
    // arrange() leaves out the gap for it in return, so its picture lines up with the other
    // statuses.
    retryButton->resize(statusSide + 2 * gap, statusSide + 2 * gap);
    retryButton->setPicture("messageSendFail", {statusSide, statusSide});
    retryButton->setAccessibleName(text("message.resend"));
    retryButton->setToolTip(text("message.resend"));
    connect(retryButton, &Button::clicked, this, [this] { route(this, {RouterEvent::ResendButtonTap, shown}); });
}

void CPChatViewCell::setMessageModel(const MessageModelPtr &model)
{
    // exchange() returns the old address, so the same address set again loads nothing. headAddress
    // starts without a value, which differs even from an empty string, so a new cell loads once in
    // any case.
    if (std::exchange(headAddress, model->headImageURL) != model->headImageURL)
        pictures::load(*headImageView, model->headImageURL, "person_tovani");
    shown = model;
    nameLabel->setText(model->nickName);
    nameLabel->setVisible(model->isNamed());
    // The size comes first, because bubbles place their content by it in setModel().
    bubbleView->resize(bubbleSize(*model));
    bubbleView->setModel(model);
    showStatus();
    arrange();
}

void CPChatViewCell::showStatus()
{
    using enum CPMessageDeliveryState;
    const CPMessageDeliveryState status = shown->status();
    activtiy->setVisible(shown->isSender && status == Delivering);
    // A pending message offers the resend button just as a failed one does; only one on its way
    // has the spinner.
    retryButton->setVisible(shown->isSender && (status == Pending || status == Failed));
    hasRead->setVisible(shown->isSender && status == Delivered && shown->message->isReadAcked());
}

void CPChatViewCell::resizeEvent(QResizeEvent *)
{
    // A cell can be resized before it has a model, and arrange() reads the model.
    if (shown)
        arrange();
}

void CPChatViewCell::arrange()
{
    constexpr int beside = gap + headSide + gap;
    headImageView->setGeometry(shown->isSender ? width() - gap - headSide : gap, top, headSide, headSide);
    nameLabel->setGeometry(beside + gap, top - 2, 180, belowName - top);
    // beside is 50, the head with a gap on either side. In a row 400 wide a sent bubble of 81
    // stands at 400 - 50 - 81 = 269, a received one at 50.
    bubbleView->move(shown->isSender ? width() - beside - bubbleView->width() : beside,
                     shown->isNamed() ? belowName : top);
    // The + 1 makes up for QRect::center() rounding down: a bubble 40 high at 8 has its centre at
    // 27, so a status 20 high goes to 27 - 10 + 1 = 18, and both have their middle at 28.
    for (QWidget *status : std::initializer_list<QWidget *>{activtiy, retryButton, hasRead})
        status->move(bubbleView->x() - status->width() - (status == retryButton ? 0 : gap),
                     bubbleView->geometry().center().y() - status->height() / 2 + 1);
}
