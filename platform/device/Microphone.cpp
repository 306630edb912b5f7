/*
 * Queues the opening of a recorder on the sound thread, so failures arrive through `failed`, not
 * from the constructor.
 */
#include "platform/device/Microphone.h"

device::Microphone::Microphone(const SoundOptions &options, Heard heard, Failed failed)
    : OpenDevice(Kind::microphone, std::move(failed))
{
    open([options, heard = guarded(std::move(heard))](Hardware &hardware, Hardware::Lost lost) {
        return hardware.record(options, heard, std::move(lost));
    });
}
