/*
 * Stands between the audio module and the media engine. Requests go down through Ask, PlayMusic
 * and StopMusic, which refuse while there is no engine; the engine's notices come back through the
 * private IAudioEngineSink overrides. The module is reached only through AudioEngineOwner, the
 * application and its stored settings through the room's sinks. The engine appears with init, so
 * whatever needs it has to come after that call.
 */
#pragma once

#include "classroom/base/TimerWrapper.h"
#include "classroom/media/audio/AudioEngine.h"
#include "classroom/room/base/MainThreadInbox.h"
#include "classroom/room/base/RoomBase.h"

/// What the adapter needs of its module, on the main thread.
class AudioEngineOwner
{
public:
    virtual void SendAudio(std::string_view packet) = 0;
    virtual void whenMicOpened() = 0;
    virtual void whenMicClosed() = 0;
    [[nodiscard]] virtual bool IsMicMute() const = 0;
    [[nodiscard]] virtual UserId GetSourceUser(std::uint32_t srcId) const = 0;

protected:
    ~AudioEngineOwner() = default;
};

/// The audio module's hold on the engine: it turns the engine's notices into the application's events, and tells when a
/// voice has fallen silent.
class AudioEngine final : private IAudioEngineSink
{
public:
    // Both references are kept for life. ModuleAudio declares this object as its last member, so
    // it is destroyed before the flags that the owner's answers read, such as micMuted.
    AudioEngine(RoomBase &room, AudioEngineOwner &owner) : room(room), owner(owner) {}
    ~AudioEngine();

    bool init(std::int32_t codec);

    /// True when the engine has done it; there is none before init.
    template <class... Parameters, class... Arguments>
    bool Ask(int (IAudioEngine::*operation)(Parameters...), Arguments &&...arguments)
    {
        // A missing engine ends the expression before the member pointer is used. Arguments are
        // forwarded as they came, so an operation that takes a reference can write its answer into
        // the caller's variable.
        return engine && (*engine.*operation)(std::forward<Arguments>(arguments)...) == UC_OK;
    }
    bool PlayMusic(const std::string &file, const std::string &how) { return engine && engine->PlayMusic(file, how); }
    bool StopMusic() { return engine && engine->StopMusic(); }

private:
    struct Source {
        UserId user = playbackUserId;
        EngineClock::time_point lastSeen{};
    };

    void SendData(const CDataPackage &packet) override;
    void OnMicLevelIndication(std::uint16_t level) override;
    void OnSpeakerLevelIndication(std::uint32_t srcId, std::uint16_t level) override;
    void OnPlayoutLevelIndication(std::uint16_t level) override;
    void OnSpeakerDeviceStatusNotify(AudioDeviceStatus status) override;
    void OnMicDeviceStatusNotify(AudioDeviceStatus status) override;
    void SaveDefaultMic(const std::string &name) override { room.sinks.SettingSaveString(micKey, name); }
    std::string QueryDefaultMic() override { return room.sinks.SettingQuery(micKey); }
    void SaveDefaultSpeaker(const std::string &name) override { room.sinks.SettingSaveString(speakerKey, name); }
    std::string QueryDefaultSpeaker() override { return room.sinks.SettingQuery(speakerKey); }

    void ReportSilence(std::chrono::seconds since);

    static constexpr auto micKey = "save.audio.def.mic", speakerKey = "save.audio.def.speaker";

    RoomBase &room;
    AudioEngineOwner &owner;
    std::optional<AudioDeviceStatus> micStatus, speakerStatus;
    std::map<std::uint32_t, Source> sources;
    CTimerWrapper timer;
    bool destroying = false;
    MainThreadInbox inbox;
    // Declared after the inbox: members are destroyed in reverse order, so this hold on the engine
    // is released while the inbox still exists.
    std::shared_ptr<IAudioEngine> engine;
};
