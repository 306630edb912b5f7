#pragma once

#include "platform/ui/screens/ViewController.h"

class LivePlayer;
class PlayerControls;

/// Plays an MP4 file of this machine over the whole window. The file may be a stranger's: nothing else is read for it.
class MoviePlayerViewController : public ViewController
{
    Q_OBJECT

public:
    explicit MoviePlayerViewController(const QString &path);
    ~MoviePlayerViewController() override;

    void viewDidLoad() override;
    void viewWillDisappear() override;
    void viewRemoved() override;

private:
    const QString path;
    std::unique_ptr<LivePlayer> player;
    PlayerControls *controls = nullptr;
};
