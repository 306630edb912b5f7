#include "app/tutoring/question/CustomCameraVC.h"

#include "app/tutoring/question/InstantResponse.h"
#include "platform/base/Texts.h"
#include "platform/device/Photos.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int barHeight = 110;

}

CustomCameraVC::CustomCameraVC()
{
    setTitle("拍照答疑");
    setBackground(Qt::black);
}

void CustomCameraVC::viewDidLoad()
{
    finder = new VideoView(this);
    place(finder, [this] { return rect().adjusted(0, 0, 0, -barHeight); });
    advice =
        new Label({}, {.size = theme::detail, .colour = theme::white, .alignment = Qt::AlignCenter, .lines = 2}, this);
    place(advice, [this] { return QRect(0, height() - barHeight - 50, width(), 50); });

    auto *take = new Button({}, {.radius = 33}, this);
    take->setPicture("live_capture", {32, 32});
    take->setAccessibleName(text("photo.take"));
    place(take, [this] { return QRect(width() / 2 - 33, height() - barHeight / 2 - 33, 66, 66); });
    connect(take, &Button::clicked, this, [this] { ask(finder->picture()); });
    shutter = take;

    auto *album = new Button(text("tutoring.album"), {.fill = theme::clear, .size = theme::detail}, this);
    album->setPicture("OTO_album", {28, 28});
    album->setPictureAbove(true);
    place(album, [this] { return QRect(width() / 5 - 33, height() - barHeight / 2 - 33, 66, 66); });
    connect(album, &Button::clicked, this,
            [this] { photos::choose(this, 1, [this](const QList<QImage> &chosen) { ask(chosen.first()); }); });
}

void CustomCameraVC::viewWillAppear()
{
    advice->setText(text("tutoring.frame"));
    shutter->setEnabled(true);
    camera.emplace(device::CameraOptions{.fps = 30, .back = true}, finder->inlet(), [this](const QString &) {
        QMetaObject::invokeMethod(this, &CustomCameraVC::doWithoutCamera, Qt::QueuedConnection);
    });
}

void CustomCameraVC::viewWillDisappear() { camera.reset(); }

void CustomCameraVC::doWithoutCamera()
{
    finder->showFrame({});
    advice->setText(text("tutoring.noCamera"));
    shutter->setEnabled(false);
}

void CustomCameraVC::ask(const QImage &photo)
{
    if (photo.isNull() || question || isRemoved())
        return;
    question = new InstantResponse(photo);
    goOn(*this, question); // a call may have come while he chose
}
