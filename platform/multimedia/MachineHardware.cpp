#include "platform/multimedia/MachineCamera.h"
#include "platform/multimedia/MachineSound.h"

#include <QCameraDevice>
#include <QMediaDevices>

namespace {

using namespace device;

QStringList descriptions(const auto &devices)
{
    QStringList all;
    for (const auto &device : devices)
        all.append(device.description());
    return all;
}

template <typename Device>
std::unique_ptr<Hardware::Running> started(auto &&...arguments)
{
    auto device = std::make_unique<Device>(arguments...);
    return device->start() ? std::move(device) : nullptr;
}

class MachineHardware : public Hardware
{
public:
    QStringList names(Kind kind) override
    {
        return kind == Kind::camera ? descriptions(QMediaDevices::videoInputs()) : descriptions(soundDevices(kind));
    }

    std::unique_ptr<Running> record(const SoundOptions &options, Heard heard, Lost lost) override
    {
        return started<MachineMicrophone>(options, heard, lost);
    }

    std::unique_ptr<Running> play(const SoundOptions &options, Fill fill, Lost lost) override
    {
        return started<MachineSpeaker>(options, fill, lost);
    }

    std::unique_ptr<Running> film(const CameraOptions &options, Seen seen, Lost lost) override
    {
        return started<MachineCamera>(options, seen, lost);
    }
};

}

extern "C" Hardware *machineHardware()
{
    static MachineHardware hardware;
    return &hardware;
}
