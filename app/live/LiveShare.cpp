#include "app/live/LiveShare.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"

namespace {

sharing::Content content(const QVariantMap &item, const QString &shareState, const QString &hlsUrl)
{
    const QString title = item["title"].toString();
    return {.title = text("live.shareTitle").arg(title, shareState),
            .text = text("live.shareText").arg(item["subject_name"].toString(), item["publish_uid"].toString(), title),
            .address = configuration::text("liveSharePage") + "?hlsUrl=" + hlsUrl, // the page expects it unencoded
            .picture = item["album_pic"].toString()};
}

}

sharing::Content liveShare::ofLive(const QVariantMap &item)
{
    return content(item, "高考直播",
                   item["play_url"].toString().replace("lssplay", "hlsplay").replace("rtmp", "http") + ".m3u8");
}

sharing::Content liveShare::ofReplay(const QVariantMap &item)
{
    return content(item, "视频解读", item["replay_url"].toString());
}
