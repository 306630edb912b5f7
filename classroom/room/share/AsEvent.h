#pragma once

#include "classroom/room/base/UserInfo.h"
#include "media/bytes.h"

/// What the room tells of a shared desktop, on the main thread, and asks of a host that shares its own.
class IAsEvent
{
public:
    virtual void OnAsJoinConfirm(bool /*isReady*/) {}
    /// -1 for somebody who is in no roster.
    virtual void OnAsBegin(UserId /*sharer*/) {}
    /// A picture in RGB24, the top row first. After RoutineSetHardDecoder it is the record of the parameter sets with
    /// the size, or a frame of H.264 with start codes and the size 0 x 0.
    virtual void OnAsData(media::ByteSpan, int /*width*/, int /*height*/) {}
    virtual void OnAsEnd() {}
    /// False for an application whose own decoder is only for videos: it gets pictures all the same.
    virtual bool TakesEncodedFrames() { return true; }

    /// These two come on the encoding thread, and must neither wait for the main thread nor call the routine. The
    /// screen is BGR24 with the bottom row first; false when there is none just now.
    virtual bool GetAsCaptureFrame(media::Bytes & /*screen*/, int & /*width*/, int & /*height*/) { return false; }
    /// Screens a second; 0 or less leaves it to the configuration.
    virtual int GetAsCaptureState() { return -1; }

protected:
    ~IAsEvent() = default;
};
