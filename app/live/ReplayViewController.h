#pragma once

#include "app/live/StreamScreen.h"

#include <QTimer>
#include <QVariantMap>

class Label;
class LivePlayer;
class QSlider;

/// The recording of a class: it plays, pauses and seeks. Its controls leave while it plays, and come back with a tap.
class ReplayViewController : public StreamScreen
{
    Q_OBJECT

public:
    explicit ReplayViewController(const QVariantMap &item);
    ~ReplayViewController() override;

    void viewDidLoad() override;
    void viewRemoved() override;

private:
    void addControls();
    void setPaused(bool paused);
    void showControls();
    void showProgress();

    const QVariantMap item;
    std::unique_ptr<LivePlayer> player;
    bool isPaused = false;
    QWidget *controls = nullptr;
    Button *playButton = nullptr;
    QSlider *slider = nullptr;
    Label *times = nullptr;
    QTimer idle;
};
