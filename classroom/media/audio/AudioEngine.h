#pragma once

#include "classroom/base/DataPackage.h"

#include <cstdint>
#include <string>

enum class AudioDeviceStatus : std::uint16_t { Available, None, Opened, Closed, Removed };

/// What the audio engine needs of the room. Levels go from 0 to 90.
class IAudioEngineSink
{
public:
    /// One packet for the audio channel, on the microphone's thread. Everything else comes on the main thread.
    virtual void SendData(const CDataPackage &packet) = 0;

    virtual void OnMicLevelIndication(std::uint16_t level) = 0;
    virtual void OnSpeakerLevelIndication(std::uint32_t srcId, std::uint16_t level) = 0;
    virtual void OnPlayoutLevelIndication(std::uint16_t level) = 0;
    virtual void OnSpeakerDeviceStatusNotify(AudioDeviceStatus status) = 0;
    virtual void OnMicDeviceStatusNotify(AudioDeviceStatus status) = 0;

    /// Devices by their unique names.
    virtual void SaveDefaultMic(const std::string &name) = 0;
    virtual std::string QueryDefaultMic() = 0;
    virtual void SaveDefaultSpeaker(const std::string &name) = 0;
    virtual std::string QueryDefaultSpeaker() = 0;

protected:
    ~IAudioEngineSink() = default;
};

/// The classroom's voice, as the room asks for it on the engine's main thread. The operations answer UC_OK, or
/// UC_ERROR_FAILURE: before Init, for instance. Volumes go from 0 to 100.
class IAudioEngine
{
public:
    virtual ~IAudioEngine() = default;

    /// A second call takes the sink and reports the devices again.
    virtual int Init(IAudioEngineSink &sink) = 0;
    virtual int SetSrcId(std::uint32_t srcId) = 0;
    virtual int CheckVoiceEngine() = 0;

    virtual int StartSpeaker() = 0;
    virtual int StopSpeaker() = 0;
    virtual int MuteSpeaker(bool muted) = 0;
    /// One packet of the audio channel; -1 for one that is too short, or of one speaker too many.
    virtual int PlayData(const CDataPackage &packet) = 0;

    virtual int StartMic() = 0;
    virtual int StopMic() = 0;
    virtual int MuteMic(bool muted) = 0;

    virtual int SetSpeakerVolume(unsigned volume) = 0;
    virtual int GetSpeakerVolume(std::uint16_t &volume) = 0;
    virtual int SetMicVolume(unsigned volume) = 0;
    virtual int GetMicVolume(std::uint16_t &volume) = 0;
    virtual int SetAgcFlag(bool on) = 0;
    virtual int GetAgcFlag(bool &on) = 0;
    virtual int SetVadFlag(bool on) = 0;
    virtual int GetVadFlag(bool &on) = 0;
    virtual int GetAecFlag(bool &on) = 0;
    virtual int GetNsFlag(bool &on) = 0;

    /// Other clients of the classroom can do these; here they change nothing.
    int SetAecFlag(bool) { return UC_OK; }
    int SetNsFlag(bool) { return UC_OK; }
    int SetMixer(bool) { return UC_OK; }
    bool GetMixer() { return false; }
    int PlayMusic(const std::string &, const std::string &) { return 0; }
    int StopMusic() { return 1; }
};
