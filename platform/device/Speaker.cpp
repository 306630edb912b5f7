#include "platform/device/Speaker.h"

device::Speaker::Speaker(const SoundOptions &options, Fill fill, Failed failed)
    : OpenDevice(Kind::speaker, std::move(failed))
{
    open([options, fill = guarded(std::move(fill))](Hardware &hardware, Hardware::Lost lost) {
        return hardware.play(options, fill, std::move(lost));
    });
}
