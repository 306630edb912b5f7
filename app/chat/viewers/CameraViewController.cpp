/*
 * Shows the camera's preview and makes one photo or one movie from it. A photo is taken straight
 * from the preview and closes the screen. A movie runs through the publisher's events: started
 * sets the clock going, and failed or closed leads to endMovie, which hands the file over or
 * deletes it. A filled moviePath is the mark that filming is under way, and most steps test it.
 */
#include "app/chat/viewers/CameraViewController.h"

#include "app/common/views/KSHCaptureButton.h"
#include "messaging/config/DirectoryUtils.h"
#include "platform/base/Texts.h"
#include "platform/device/Presence.h"
#include "platform/stream/LivePublisher.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/SegmentedControl.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QFile>

namespace {

// A minute of it is some 7 MB.
constexpr stream::Quality quality{.size = {960, 720}, .videoBitRate = 900000};
// In milliseconds, unlike longestMovie: 999 is too short, 1000 is kept.
constexpr int shortestMovie = 1000;

}

CameraViewController::CameraViewController() { setBackground(Qt::black); }

// Defined here, where LivePublisher is a complete type, as the unique_ptr needs to delete it; the
// header merely declares the class.
CameraViewController::~CameraViewController() = default;

void CameraViewController::viewDidLoad()
{
    view = new VideoView(this);
    place(view, {0, 50, 320, 390});
    addControls();
    camera = std::make_unique<LivePublisher>(quality, view->inlet());
    connect(camera.get(), &LivePublisher::cameraFailed, this, [this](const QString &reason) {
        dismiss();
        hints::showError(reason);
    });
    connect(camera.get(), &LivePublisher::microphoneFailed, this, [](const QString &reason) { showHint(reason); });
    connect(camera.get(), &LivePublisher::reported, this, [this](LivePublisher::Event event) {
        using enum LivePublisher::Event;
        // An abort just leaves its mark; the movie ends with the failed or closed event.
        isSpoilt |= event == failed || event == aborted;
        if (event == started)
            filming.start();
        if (event == failed || event == closed)
            endMovie();
    });
    connect(&ticks, &QTimer::timeout, this, &CameraViewController::showTime);
    // Nobody has said that the movie is done, so it is not sent.
    connect(&Presence::instance(), &Presence::seenChanged, this, [this](bool isSeen) {
        if (isSeen || moviePath.isEmpty())
            return;
        // Marked before the stop, so that endMovie finds it and deletes the file instead of
        // sending it.
        isSpoilt = true;
        camera->stopPublishing();
    });
    // The preview starts after the connections are made, so an early failure is heard.
    camera->startPreview(true);
}

void CameraViewController::addControls()
{
    time = new Label({}, {.size = theme::heading, .colour = theme::white, .alignment = Qt::AlignCenter}, this);
    place(time, {0, 20, 320, 30});
    modes = new SegmentedControl({text("camera.photo"), text("camera.movie")}, this);
    place(modes, {100, 448, 120, 26});
    shutter = new KSHCaptureButton(this);
    shutter->setAccessibleName(text("camera.shutter"));
    // On a screen of 320 by 568 the button's centre lies at 160, 522; on others it keeps that
    // proportion.
    place(shutter, [this] { return QRect(width() / 2 - 34, height() * 522 / 568 - 34, 68, 68); });
    connect(shutter, &QAbstractButton::clicked, this, &CameraViewController::shoot);
    auto *cancel = new Button(text("cancel"), {.fill = theme::clear}, this);
    place(cancel, {15, 497, 80, 50});
    connect(cancel, &Button::clicked, this, [this] { dismiss(); });
}

void CameraViewController::viewRemoved()
{
    // The camera is released below, and a late tick could still call on it.
    ticks.stop();
    // The camera may be what is telling of its own failure.
    camera->disconnect(this);
    camera.release()->deleteLater();
    if (!moviePath.isEmpty())
        QFile::remove(std::exchange(moviePath, {})); // a lock may still come, and end no movie
}

void CameraViewController::shoot()
{
    const QImage picture = view->picture();
    // While filming, a tap means stop, whatever the preview shows. The path stays filled until the
    // publisher reports the end.
    if (!moviePath.isEmpty()) {
        camera->stopPublishing();
    } else if (!picture.isNull() && modes->selected() == 0) {
        emit photographed(picture);
        dismiss();
    } else if (!picture.isNull()) {
        startMovie();
    }
    // The click has toggled the button by itself; this sets it to whether a movie is really
    // running.
    shutter->setChecked(!moviePath.isEmpty());
}

void CameraViewController::startMovie()
{
    moviePath = DirectoryUtils::chatBufferDir() + '/' + DirectoryUtils::generateTrimmedUUID() + ".mp4";
    isSpoilt = false;
    // The clock stays invalid until the started event, so showTime shows 00:00 while the recording
    // is being set up.
    filming.invalidate();
    modes->hide();
    ticks.start(200);
    camera->startRecording(moviePath);
}

void CameraViewController::showTime()
{
    const qint64 seconds = filming.isValid() ? filming.elapsed() / 1000 : 0;
    time->setText(QString::asprintf("%02lld:%02lld", seconds / 60, seconds % 60));
    // At 60 seconds the movie is stopped just as by a tap, and is still handed over.
    if (seconds >= longestMovie)
        camera->stopPublishing();
}

void CameraViewController::endMovie()
{
    // Emptied first, so that viewRemoved does not delete a file that now belongs to the listener.
    const QString path = std::exchange(moviePath, {});
    const bool isLongEnough = filming.isValid() && filming.elapsed() >= shortestMovie;
    if (!isSpoilt && isLongEnough) {
        emit filmed(path);
        return dismiss();
    }
    // The screen stays open for another try, with the controls back as they were before filming.
    QFile::remove(path);
    hints::showError(text(isSpoilt ? "camera.movieFail" : "camera.movieShort"));
    ticks.stop();
    time->clear();
    modes->show();
    shutter->setChecked(false);
}
