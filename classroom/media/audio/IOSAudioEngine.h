#pragma once

#include "media/sound.h"

#include <functional>
#include <memory>

class IIOSAudioEngineSink
{
public:
    /// 16 kHz mono, on the microphone's thread. An organizer's level never shows as silence.
    virtual void OnRecordData(media::SampleSpan samples, bool isOrganizer) = 0;

protected:
    ~IIOSAudioEngineSink() = default;
};

/// The host's microphone. When StopSend returns, the sink is no longer called.
class IIOSAudioEngine
{
public:
    /// Set by the host before the first engine is made.
    static inline std::function<std::unique_ptr<IIOSAudioEngine>()> factory;

    virtual ~IIOSAudioEngine() = default;

    /// False when there is no microphone to start.
    virtual bool StartSend() = 0;
    virtual void PauseSend() = 0;
    virtual void StopSend() = 0;
    /// The microphone's volume, for a host that has one to set.
    virtual int SetEngineParam(unsigned) { return 0; }
    virtual int GetEngineParam() { return 0; }

    IIOSAudioEngineSink *engineSink = nullptr;
};

/// Null when the host has none.
inline std::unique_ptr<IIOSAudioEngine> CreateIOSAudioEngine()
{
    return IIOSAudioEngine::factory ? IIOSAudioEngine::factory() : nullptr;
}
