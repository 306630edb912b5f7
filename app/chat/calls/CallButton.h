#pragma once

#include "platform/ui/controls/Button.h"

/// A round picture over its caption. With a second picture it is a switch, and shows that one while it is on.
class CallButton : public Button
{
public:
    CallButton(const QString &caption, const QString &picture, const QString &selectedPicture, QWidget *parent)
        : Button(caption, {.fill = theme::clear, .size = theme::detail}, parent)
    {
        setPictureAbove(true);
        setPicture(picture);
        setCheckable(!selectedPicture.isEmpty());
        connect(this, &Button::toggled, [=, this](bool on) { setPicture(on ? selectedPicture : picture); });
    }
};
