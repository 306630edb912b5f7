#pragma once

#include "platform/device/Viewfinder.h"
#include "platform/ui/screens/ViewController.h"

class Label;
class QAbstractButton;
class VideoView;

/// Where a student photographs a question, or chooses its picture. The camera runs only while the screen is seen.
class CustomCameraVC : public ViewController
{
    Q_OBJECT

public:
    CustomCameraVC();

    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewWillDisappear() override;

private:
    void doWithoutCamera();
    void ask(const QImage &photo);

    VideoView *finder = nullptr;
    Label *advice = nullptr;
    QAbstractButton *shutter = nullptr;
    QPointer<ViewController> question;
    std::optional<device::Viewfinder> camera;
};
