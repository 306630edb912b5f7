#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;
class StayAwake;
class VideoView;

/// What the player, the replay and the publisher share: one picture over all of a window that is turned to landscape
/// while it is seen, and stays awake until the screen is removed or has no more use for that.
class StreamScreen : public ViewController
{
    Q_OBJECT

public:
    StreamScreen();

    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewWillDisappear() override;
    void viewRemoved() override;

    /// Leaves the screen; asking again changes nothing.
    void backBtnMethod();

protected:
    /// A round button at the upper edge; the close button has place 0, at the right.
    Button *addCornerButton(int position, const QString &picture, const QString &name, std::function<void()> action);

    /// Writes the picture of this moment into the Documents folder, as <stem>_<the first free number>.jpg.
    void capture(const QString &stem);

    void setAwake(bool wanted);

    VideoView *video = nullptr;

private:
    StayAwake *awake = nullptr;
    bool isLeaving = false;
};
