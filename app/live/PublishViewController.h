#pragma once

#include "app/live/StreamScreen.h"

class KSHCaptureButton;
class Label;
class LivePublisher;

/// Sends the camera and the microphone to the publish address in DefConfig.
class PublishViewController : public StreamScreen
{
    Q_OBJECT

public:
    PublishViewController();
    ~PublishViewController() override;

    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewRemoved() override;

    void startAction();
    void switchAction();
    void flashAction();
    void capAction() { capture("publish_cap"); }

private:
    void addControls();
    void loadPublisher();
    void followWindow();
    void setOnAir(bool onAir);
    void setFlash(bool on);

    bool isStarting = false; // on the air
    bool isFlashEnable = false;
    KSHCaptureButton *startBtn = nullptr;
    Button *flashBtn = nullptr;
    Label *problem = nullptr; // in the picture's place
    QWidget *onAirBadge = nullptr;
    std::unique_ptr<LivePublisher> lp;
};
