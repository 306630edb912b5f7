#pragma once

#include "media/Picture.h"
#include "messaging/base/Async.h"
#include "messaging/calls/description/CallPath.h"

#include <QImage>

#include <functional>
#include <memory>

class CallSound;
class DXICEManager;

/// The voice and the video of one call at a time, on the path that the ICE manager found and on its very sockets.
/// They run on a thread of their own. Only the destructor waits for it, and any thread may ask.
class CallMedia
{
public:
    struct Video {
        QSize size = {288, 352}; // of the pictures that processPreviewData() is given
        int bitrate = 150;       // kbit/s
        /// The other side's pictures, on a thread of the player.
        std::function<void(const QImage &picture)> render = {};
    };

    struct Plan {
        QString sessionId;
        CallPath path;
        std::shared_ptr<CallSound> sound;
        std::optional<Video> video = {};
        /// Both come on the thread that made this object, and never after stop(). When the voice cannot start, the
        /// video is not tried. A microphone or speaker that is missing or vanishes is told through `failed`, once.
        std::function<void(CPOutcome)> started = {};
        std::function<void(const CPError &)> failed = {};
    };

    /// How the voice does: 0 to 9, and kbit/s; all -1 without one.
    struct VoiceFigures {
        int level = -1, localBitrate = -1, remoteBitrate = -1;
    };
    /// Milliseconds, pictures a second, losses in a hundred, pixels, and kbit/s; all -1 without a video.
    struct VideoFigures {
        int timedelay = -1, framerate = -1, lostcnt = -1, width = -1, height = -1;
        int localBitrate = -1, remoteBitrate = -1;
    };

    explicit CallMedia(DXICEManager &ice);
    ~CallMedia();

    /// These two belong to the thread that made this object. Starting ends the negotiation, and whatever ran before.
    void start(Plan plan);
    void stop();

    void setMuted(bool muted);
    VoiceFigures voiceFigures() const;
    /// Nothing has come from the other side for some seconds, not even the sign of life of one who is muted.
    bool isNetworkUnAvailable() const;

    void processPreviewData(media::Picture picture);
    void setVideoEncodeFlag(bool sending);
    /// Holds from call to call.
    void setVideoAdaptive(bool adaptive);
    VideoFigures videoFigures() const;

    /// Saves the next picture that comes, if the path ends in ".jpeg", and then tells on any thread how that went.
    void takeRemotePicture(const QString &path, std::function<void(bool isSaved)> done);
    [[nodiscard]] bool videoStartRecord(const QString &folder);
    /// The file; empty when nothing was recorded. With an error it holds only the beginning.
    CPResult<QString> videoStopRecord();

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};
