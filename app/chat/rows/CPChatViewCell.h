#pragma once

#include "app/chat/rows/CPChatBaseBubbleView.h"

class Button;
class Label;
class ListView;
class PictureView;
class Spinner;

/// The row of a message: the head of who wrote it, in a group the name too, the bubble, and beside one's own how the
/// sending stands. A cell keeps its kind of bubble, and serves either side.
class CPChatViewCell : public QWidget
{
public:
    /// Makes each kind of cell a kind of the list's rows, numbered as cellIdentifierForMessageModel() says.
    static void addKindsTo(ListView &list, const std::function<MessageModelPtr(int row)> &modelAt);
    static int cellIdentifierForMessageModel(const MessageModel &model);
    static constexpr int kindCount = 5;

    static int heightFor(const MessageModel &model);

    CPChatViewCell(QWidget *parent, CPChatBaseBubbleView *bubble);

    void setMessageModel(const MessageModelPtr &model);
    MessageModelPtr messageModel() const { return shown; }

    CPChatBaseBubbleView *const bubbleView;
    PictureView *const headImageView;
    Label *const nameLabel;
    Spinner *const activtiy;
    Button *const retryButton;
    Label *const hasRead;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void showStatus();
    void arrange();

    MessageModelPtr shown;
    std::optional<QString> headAddress; // that the row has loaded
};
