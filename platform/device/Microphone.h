#pragma once

#include "platform/device/OpenDevice.h"

namespace device {

/// Hands over what it hears, piece by piece, for as long as it lives. OpenDevice tells the rules of the threads.
class Microphone : public OpenDevice
{
public:
    Microphone(const SoundOptions &options, Heard heard, Failed failed);
};

}
