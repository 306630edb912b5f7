#pragma once

#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/media/voice/AudioDeviceModule.h"

/// The sound devices of a host that makes and takes all sound itself, for as long as it lives. What the engine has
/// opened is found here: to be given what a microphone would hear, and asked for what a speaker would play.
class SoundStandIn
{
public:
    SoundStandIn()
    {
        IIOSAudioEngine::factory = [this] { return std::make_unique<Microphone>(*this); };
        AudioDeviceModule::factory = [this] { return std::make_unique<Module>(*this); };
    }
    ~SoundStandIn()
    {
        IIOSAudioEngine::factory = {};
        AudioDeviceModule::factory = {};
    }
    SoundStandIn(const SoundStandIn &) = delete;

    bool plugged = true;
    int chosenMicrophone = 0;
    IIOSAudioEngineSink *listener = nullptr;
    AudioTransport *recorder = nullptr;
    AudioTransport *player = nullptr;

private:
    struct Microphone : IIOSAudioEngine {
        explicit Microphone(SoundStandIn &sound) : sound(sound) {}
        bool StartSend() override
        {
            if (sound.plugged)
                sound.listener = engineSink;
            return sound.plugged && sound.listener;
        }
        void PauseSend() override { StopSend(); }
        void StopSend() override { sound.listener = nullptr; }
        SoundStandIn &sound;
    };

    struct Module : ExternAudioDeviceModuleImpl {
        explicit Module(SoundStandIn &sound) : sound(sound) {}
        std::vector<DeviceInfo> RecordingDevices() override { return {{"Built-in", "a"}, {"Headset", "b"}}; }
        std::vector<DeviceInfo> PlayoutDevices() override { return {{"Built-in", "a"}}; }
        bool SetRecordingDevice(int index) override
        {
            sound.chosenMicrophone = index;
            return true;
        }
        bool StartRecording(AudioTransport &transport) override
        {
            if (sound.plugged)
                sound.recorder = &transport;
            return sound.plugged;
        }
        void StopRecording() override { sound.recorder = nullptr; }
        bool StartPlayout(AudioTransport &transport) override
        {
            if (sound.plugged)
                sound.player = &transport;
            return sound.plugged;
        }
        void StopPlayout() override { sound.player = nullptr; }
        SoundStandIn &sound;
    };
};
