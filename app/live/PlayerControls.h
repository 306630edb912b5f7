#pragma once

#include "platform/ui/controls/Panel.h"

#include <QPointer>
#include <QTimer>

#include <functional>

class Button;
class Label;
class LivePlayer;
class QSlider;

/// The bar at the bottom of a recording: it plays, pauses and seeks. It leaves while the recording plays.
class PlayerControls : public Panel
{
public:
    PlayerControls(LivePlayer &player, QWidget *parent);

    void setPaused(bool paused);
    void showForAWhile();

    std::function<void(bool)> pausedChanged = [](bool) {};

private:
    void showProgress();

    QPointer<LivePlayer> player;
    bool isPaused = false;
    Button *playButton;
    QSlider *slider;
    Label *times;
    QTimer idle;
};
