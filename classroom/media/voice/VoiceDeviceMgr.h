/*
 * Lists the host's microphones and speakers with a default entry put before those that the audio
 * module reports, so the module's device 0 stands at place 1 here.
 */
#pragma once

#include "classroom/media/voice/AudioDeviceModule.h"
#include "classroom/media/voice/voiceInterfaces.h"

/// The host's sound devices, behind an entry for the default one.
class CVoiceDeviceMgr final : public IVoiceDeviceMgr
{
public:
    std::vector<DeviceInfo> RecordingDevices() override { return List(&AudioDeviceModule::RecordingDevices); }
    std::vector<DeviceInfo> PlayoutDevices() override { return List(&AudioDeviceModule::PlayoutDevices); }

private:
    std::vector<DeviceInfo> List(std::vector<DeviceInfo> (AudioDeviceModule::*devices)())
    {
        // Without a module the list still has its default entry.
        auto list = module ? (*module.*devices)() : std::vector<DeviceInfo>();
        list.insert(list.begin(), {"default device", "default device guid"});
        return list;
    }

    const std::unique_ptr<AudioDeviceModule> module = AudioDeviceModule::Create();
};
