#pragma once

#include "platform/device/OpenDevice.h"

namespace device {

/// Asks for the next piece of sound whenever there is room for it, for as long as it lives; a piece comes filled with
/// silence. Several speakers sound together. OpenDevice tells the rules of the threads.
class Speaker : public OpenDevice
{
public:
    Speaker(const SoundOptions &options, Fill fill, Failed failed);

    /// From filling a piece until it is heard. Ending the speaker sooner cuts the piece off.
    int delayMs() const { return isStandIn() ? 0 : soundBufferMs; }
};

}
