#pragma once

#include <QVariantMap>
#include <QWidget>

class Label;
class UnReadBubbleView;

/// A pushed message in the list: its text, when it came, and a dot while it is unread.
class CFPushMsgListCell : public QWidget
{
    Q_OBJECT

public:
    explicit CFPushMsgListCell(QWidget *parent);

    void show(const QVariantMap &message);

private:
    Label *titleLabel;
    Label *dateLabel;
    UnReadBubbleView *unread;
};
