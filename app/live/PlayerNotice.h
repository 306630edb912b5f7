#pragma once

#include "platform/ui/controls/Panel.h"

class Label;
class LivePlayer;
class Spinner;

/// Says over the picture why it stands still, and nothing while it moves. It takes no touches.
class PlayerNotice : public Panel
{
public:
    PlayerNotice(LivePlayer &player, const QString &waitingText, QWidget *parent);

private:
    void say(const QString &words, bool isBusy);

    Spinner *spinner;
    Label *label;
};
