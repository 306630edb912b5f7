#pragma once

#include "platform/device/Hardware.h"

namespace device {

/// What takes a device's place when the configuration's entry for it is not empty:
///
///     "microphone"  "tone" (440 Hz at a quarter of full level), "tone:1000", "silence", "file:<a 16-bit WAV file>"
///     "speaker"     "silence"
///     "camera"      "picture" (colour bars with a moving mark), "file:<a picture>"
///
/// and "none" for a machine without one. They keep real time; a file is repeated without end.
class StandIns : public Hardware
{
public:
    explicit StandIns(const QString &entry);

    QStringList names(Kind kind) override;
    std::unique_ptr<Running> record(const SoundOptions &options, Heard heard, Lost lost) override;
    std::unique_ptr<Running> play(const SoundOptions &options, Fill fill, Lost lost) override;
    std::unique_ptr<Running> film(const CameraOptions &options, Seen seen, Lost lost) override;

    /// For tests: hears every piece that a stand-in speaker plays, on the thread of the devices.
    static void listen(Heard listener);

    /// For tests: the stand-ins of a kind that are at work vanish.
    static void unplug(Kind kind);
    /// For tests: how many stand-ins are open.
    static int atWork();

private:
    QString source;
    QString detail;
};

}
