#pragma once

#include "media/h264.h"

#include <QString>

/// A QuickTime file that is being written: H.264 as it comes, at 15 pictures a second, beside an empty MP3 track.
class MovieFile
{
public:
    virtual ~MovieFile() = default;

    /// The units of one picture, with start codes.
    [[nodiscard]] virtual bool write(media::ByteSpan units, bool isKey) = 0;
    /// Writes what is left. False when not all of the movie has reached the disk.
    [[nodiscard]] virtual bool finish() = 0;
};

/// In the module messaging/video; null when the header cannot be written.
extern "C" MovieFile *newMovieFile(const QString &path, media::ByteSpan parameterSets, media::h264::Size size);
