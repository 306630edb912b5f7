#include "platform/stream/Streams.h"

#include "platform/base/Configuration.h"
#include "platform/base/Module.h"

stream::Kit *stream::Kit::get()
{
    static const auto find = modules::function<Kit *()>("platform_stream_ffmpeg", "streamKit");
    return find ? find() : nullptr;
}

QUrl stream::allowedAddress(const QString &address)
{
    const QUrl url(address.trimmed());
    if (configuration::isWebAddress(url))
        return configuration::secured(url);
    return url.isValid() && url.scheme() == "rtmp" && !url.host().isEmpty() ? url : QUrl();
}
