#pragma once

#include "app/session/ChatOpening.h"
#include "platform/ui/ViewController.h"

/// The one chat screen: with another student, in a group or in a chat room.
class ChatViewController : public ViewController
{
public:
    explicit ChatViewController(const ChatOpening &opening) : opening(opening) {}

    QString chatter() const { return opening.chatter; }

    /// Takes away the camera or the choice of a picture, when a notification leads back to the chat.
    void hideImagePicker() { dismiss(); }

private:
    ChatOpening opening;
};
