#include "messaging/message/Video.h"

#include "platform/base/Module.h"

VideoFacts readVideo(const QString &path)
{
    static const auto read = modules::function<decltype(readVideoFile)>("messaging_video", "readVideoFile");
    return read ? read(path) : VideoFacts();
}
