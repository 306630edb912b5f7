#pragma once

#include "media/bytes.h"

#include <QImage>
#include <QObject>

#include <functional>

/// Somebody's shared screen.
class BKBroadcastDesktopShareDelegate : public QObject
{
    Q_OBJECT

public:
    /// While hardware decoding is on, this takes the screen in place of renderDesktopShareFrame: the record of its
    /// parameter sets with its size, then frames of H.264 with the size 0 x 0. The bytes are valid during the call.
    std::function<void(media::ByteSpan data, int width, int height)> OnAsData;

signals:
    void didReceiveDesktopShareModuleInitResult(bool ready);
    void didActivateDesktopShare(qint64 userID);
    void renderDesktopShareFrame(const QImage &frame);
    void broadcastManagerDidInactivateDesktopShare();
};
