#pragma once

#include "app/live/StreamScreen.h"

#include <QVariantMap>

class LivePlayer;
class PlayerControls;

/// The recording of a class. Its controls leave while it plays, and come back with a tap.
class ReplayViewController : public StreamScreen
{
    Q_OBJECT

public:
    explicit ReplayViewController(const QVariantMap &item);
    ~ReplayViewController() override;

    void viewDidLoad() override;
    void viewWillDisappear() override;
    void viewRemoved() override;

private:
    const QVariantMap item;
    std::unique_ptr<LivePlayer> player;
    PlayerControls *controls = nullptr;
};
