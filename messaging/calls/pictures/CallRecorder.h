#pragma once

#include "messaging/base/Async.h"
#include "messaging/calls/pictures/MovieFile.h"

#include <memory>
#include <mutex>

/// Records the video that a call receives, without coding it anew. Any thread may call.
class CallRecorder
{
public:
    ~CallRecorder() { VideoStopRecord(); }

    /// Into a file of that folder that is named after the time. False when it cannot be made, or a recording runs.
    [[nodiscard]] bool VideoStartRecord(const QString &folder);
    /// The file; empty when nothing was recording, or no picture came. With an error it holds only the beginning.
    CPResult<QString> VideoStopRecord();

    /// NAL units that came together, without start codes.
    void WriteVideoNalu(const std::vector<media::ByteSpan> &units);

private:
    struct Recording {
        QString path;
        media::h264::ParameterSets sets = {};
        std::unique_ptr<MovieFile> movie = {};
        bool hasFailed = false;
        bool hasPictures = false;

        void keep(media::ByteSpan unit);
        void WriteHeader();
        void write(media::ByteSpan slices, bool isKey);
    };

    std::mutex mutex;
    std::optional<Recording> recording;
};
