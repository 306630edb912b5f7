#include "app/chat/calls/CallCamera.h"

#include "media/conversions.h"
#include "messaging/calls/CPCallManager.h"
#include "platform/base/Relay.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"

CallCamera::CallCamera(CPCallManager &manager, const device::CameraOptions &options, QWidget *parent)
    : VideoView(parent), manager(manager), options(options)
{
    setMode(Mode::fill);
    open();
}

void CallCamera::switchCamera()
{
    options.back = !options.back;
    open();
}

void CallCamera::open()
{
    const std::function failed = [this](const QString &reason) {
        hide();
        Alert{.title = text("error"), .message = reason, .isUnasked = true}.show(this);
    };
    camera.emplace(options, std::bind_front(&CallCamera::captureOutput, this), relayed(this, failed));
    setMirrored(!options.back);
    show();
}

void CallCamera::captureOutput(const QImage &picture)
{
    showFrame(picture);
    if (isSending)
        manager.processPreviewData(media::fromPixels({.width = picture.width(),
                                                      .height = picture.height(),
                                                      .first = {picture.constBits(), int(picture.bytesPerLine())}}));
}
