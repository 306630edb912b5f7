#pragma once

#include <QImage>
#include <QObject>
#include <QStringList>

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace device {

enum class Kind { microphone, speaker, camera };

/// How much sound waits in a real microphone or speaker. Qt's own choice would add 200 ms to every word.
inline constexpr int soundBufferMs = 40;

/// Sound is 16-bit samples, the channels interleaved, and moves in pieces of one length.
struct SoundOptions {
    int rate = 16000;
    int channels = 1;
    int pieceMs = 10;
    QString name = {}; // one of OpenDevice::names(); empty for the one that the desktop prefers

    std::size_t pieceSize() const { return std::size_t(rate * pieceMs / 1000 * channels); }
};

struct CameraOptions {
    QSize size = {};   // pictures are scaled and cropped to it; empty for as large as the camera gives them
    int fps = 15;      // at most
    bool back = false; // the back camera, else the second one, else the only one
};

using Heard = std::function<void(std::span<const std::int16_t> piece)>;
using Fill = std::function<void(std::span<std::int16_t> piece)>;
using Seen = std::function<void(const QImage &picture)>;

/// What stands behind Microphone, Speaker and Camera: the machine's devices, in a module that is loaded with the first
/// of them, or their stand-ins.
class Hardware
{
public:
    /// A device works for as long as this lives, on the thread that opened it.
    struct Running : QObject {
        virtual bool setTorch(bool) { return false; }
    };
    using Lost = std::function<void()>;

    virtual ~Hardware() = default;

    virtual QStringList names(Kind kind) = 0;

    /// Each is null when the device cannot be opened.
    virtual std::unique_ptr<Running> record(const SoundOptions &options, Heard heard, Lost lost) = 0;
    virtual std::unique_ptr<Running> play(const SoundOptions &options, Fill fill, Lost lost) = 0;
    virtual std::unique_ptr<Running> film(const CameraOptions &options, Seen seen, Lost lost) = 0;
};

}
