#pragma once

#include "app/chat/rows/MessageModel.h"

#include <QUrl>
#include <QWidget>

/// A tap in a row of the chat. Rows know nothing of the screen: they send this up through the views around them.
struct RouterEvent {
    enum Name {
        TextURLTap,
        WholeTextTap,
        ImageBubbleTap,
        VideoTap,
        LocationBubbleTap,
        AudioBubbleTap,
        ResendButtonTap
    };

    Name name;
    MessageModelPtr message;
    QUrl url = {};
};

/// A view that takes the events of the rows within it.
class RouterResponder
{
public:
    virtual void routerEventWithName(const RouterEvent &event) = 0;

protected:
    ~RouterResponder() = default;
};

/// To the nearest responder around the view; without one the event is dropped.
inline void route(QWidget *view, const RouterEvent &event)
{
    for (; view; view = view->parentWidget())
        if (auto *responder = dynamic_cast<RouterResponder *>(view))
            return responder->routerEventWithName(event);
}
