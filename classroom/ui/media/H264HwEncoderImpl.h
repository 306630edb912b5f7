#pragma once

#include "media/H264Encoder.h"

#include <QString>

class H264HwEncoderImplDelegate
{
public:
    /// Before the units of every key frame.
    virtual void gotSpsPps(media::ByteSpan sps, media::ByteSpan pps) = 0;
    /// One unit, without start code or length.
    virtual void gotEncodedData(media::ByteSpan unit, bool isKeyFrame) = 0;
    /// The settings of a session that is about to open, to be changed.
    virtual void setupVTCompressionSessionRef(media::H264Encoder::Settings &) {}

protected:
    ~H264HwEncoderImplDelegate() = default;
};

/// The encoder on the camera's side of the engine: high profile at about 100 kB a second. It answers within encode().
/// For one thread at a time.
class H264HwEncoderImpl
{
public:
    void initEncode(int width, int height, int frameRate = 15);
    /// A picture of another size is scaled. A failure ends the session.
    void encode(const media::PictureView &picture);
    void End();
    bool hasSession() const { return session != nullptr; }

    H264HwEncoderImplDelegate *delegate = nullptr;
    int width = 0;
    int height = 0;
    QString error;

private:
    void fail(const char *what);

    std::unique_ptr<media::H264Encoder> session;
};
