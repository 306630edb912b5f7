#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QElapsedTimer>
#include <QTimer>

class KSHCaptureButton;
class Label;
class LivePublisher;
class SegmentedControl;
class VideoView;

/// The camera of a chat: takes one photo or films one movie, and closes. Leaving it while it films keeps nothing.
class CameraViewController : public ViewController
{
    Q_OBJECT

public:
    static constexpr int longestMovie = 60; // seconds

    CameraViewController();
    ~CameraViewController() override;

    void viewDidLoad() override;
    void viewRemoved() override;

signals:
    void photographed(const QImage &picture);
    /// An MP4 file in the chat buffer, which is the listener's from then on.
    void filmed(const QString &path);

private:
    void addControls();
    void shoot();
    void startMovie();
    void showTime();
    void endMovie();

    std::unique_ptr<LivePublisher> camera;
    VideoView *view = nullptr;
    SegmentedControl *modes = nullptr;
    KSHCaptureButton *shutter = nullptr;
    Label *time = nullptr;
    QString moviePath; // while it films
    bool isSpoilt = false;
    QElapsedTimer filming;
    QTimer ticks;
};
