#pragma once

#include "media/bytes.h"

#include <QImage>
#include <QObject>

#include <functional>

// Somebody's shared screen.
class BKBroadcastDesktopShareDelegate : public QObject
{
    Q_OBJECT

public:
    // While hardware decoding is on, this takes the pixels in place of renderDesktopShareFrame. They are valid during
    // the call.
    std::function<void(media::ByteSpan pixels, int width, int height)> OnAsData;

signals:
    void didReceiveDesktopShareModuleInitResult(bool ready);
    void didActivateDesktopShare(qint64 userID);
    void renderDesktopShareFrame(const QImage &frame);
    void broadcastManagerDidInactivateDesktopShare();
};
