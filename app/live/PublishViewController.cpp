/*
 * Shows the camera's preview and puts it on the air, with StreamScreen for the picture and the
 * corner buttons. Taps are requests to the LivePublisher: the start button and the badge follow
 * its started and closed events through setOnAir(), and the torch button follows torchChanged
 * through setFlash(). The preview takes the window's orientation until the stream starts.
 * viewRemoved() ends the publisher, and from then on followWindow() does nothing.
 */
#include "app/live/PublishViewController.h"

#include "app/common/views/KSHCaptureButton.h"
#include "app/live/DefConfig.h"
#include "platform/base/Texts.h"
#include "platform/stream/LivePublisher.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Window.h"

PublishViewController::PublishViewController() = default;

// Defined here because the header only declares LivePublisher, and the unique_ptr needs the whole
// type to destroy it.
PublishViewController::~PublishViewController() = default;

void PublishViewController::viewDidLoad()
{
    // The base comes first, since it creates video, which the problem label and the publisher both
    // need. The controls come before the publisher, whose signals change them.
    StreamScreen::viewDidLoad();
    addControls();
    loadPublisher();
    connect(Window::key(), &Window::resized, this, &PublishViewController::followWindow);
    setOnAir(false);
}

void PublishViewController::viewWillAppear()
{
    StreamScreen::viewWillAppear();
    followWindow();
}

void PublishViewController::viewRemoved()
{
    lp.reset();
    StreamScreen::viewRemoved();
}

void PublishViewController::addControls()
{
    addCornerButton(1, "live_capture", text("live.capture"), [this] { capAction(); });
    addCornerButton(2, "live_switch", text("live.switchCamera"), [this] { switchAction(); });
    flashBtn = addCornerButton(3, "SwitchFlash_off", text("live.torch"), [this] { flashAction(); });
    problem = new Label({}, {.colour = theme::white, .alignment = Qt::AlignCenter}, video);
    place(problem, [this] { return rect(); });
    onAirBadge = new PictureView("living", this);
    onAirBadge->setGeometry(theme::margin, 24, 58, 22);
    startBtn = new KSHCaptureButton(this);
    startBtn->setAccessibleName(text("live.publish"));
    place(startBtn, [this] {
        return QRect(QPoint((width() - startBtn->width()) / 2, height() - startBtn->height() - theme::margin),
                     startBtn->size());
    });
    connect(startBtn, &QAbstractButton::clicked, this, &PublishViewController::startAction);
}

void PublishViewController::loadPublisher()
{
    lp = std::make_unique<LivePublisher>(stream::Quality(), video->inlet());
    connect(lp.get(), &LivePublisher::torchChanged, this, &PublishViewController::setFlash);
    connect(lp.get(), &LivePublisher::microphoneFailed, this, &hints::showError);
    connect(lp.get(), &LivePublisher::cameraFailed, this, [this](const QString &reason) {
        video->showFrame({});
        problem->setText(reason);
    });
    connect(lp.get(), &LivePublisher::reported, this, [this](LivePublisher::Event event) {
        using enum LivePublisher::Event;
        switch (event) {
        case started: return setOnAir(true);
        case closed: return setOnAir(false);
        case failed: return hints::showError(text("live.publishFailed"));
        case aborted: return hints::showError(text("live.publishAborted"));
        }
    });
}

// Viewers get one shape of picture for as long as the stream lasts.
void PublishViewController::followWindow()
{
    // Window::resized stays connected after viewRemoved() has reset lp, hence the check for null.
    if (lp && !isStarting)
        lp->startPreview(Window::key()->isLandscape());
}

void PublishViewController::startAction()
{
    // A checkable button has already flipped when clicked arrives, so this sets it back to the
    // state that holds until the publisher reports another.
    startBtn->setChecked(isStarting); // it changes with what the server says, not with the tap
    problem->setText({});
    if (isStarting)
        lp->stopPublishing();
    else
        lp->startPublishing(DefConfig::sharedInstance().getPublishUrl());
}

void PublishViewController::switchAction()
{
    problem->setText({});
    lp->switchCamera();
    // This resets only the flag and the icon. If the flag stayed true after the switch, the next
    // tap on the torch would ask for off instead of on.
    setFlash(false);
}

// Asks for the opposite of the last known state. The flag and the icon wait for torchChanged, so a
// request without an answer leaves them unchanged.
void PublishViewController::flashAction() { lp->setTorch(!isFlashEnable); }

void PublishViewController::setOnAir(bool onAir)
{
    isStarting = onAir;
    startBtn->setChecked(onAir);
    onAirBadge->setVisible(onAir);
}

void PublishViewController::setFlash(bool on)
{
    isFlashEnable = on;
    flashBtn->setPicture(on ? "SwitchFlash_on" : "SwitchFlash_off", {18, 18});
}
