/*
 * Keeps the audio channel, the microphone and the playback on demand in step. A confirmed session
 * starts the engine and joins a channel; after that, requests go to the engine, and its notices
 * whenMicOpened and whenMicClosed do the switching and tell the application. The playback's record
 * coming or going in the resources interrupts and resumes the microphone. micPending, micOpened,
 * micMuted and isLodPlaying are shared by all these paths, so they are set before the engine is
 * called, as it may answer from within the call.
 */
#include "classroom/room/audio/ModuleAudio.h"

#include "classroom/room/audio/AudioEvent.h"

// The session

void ModuleAudio::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    // The base comes first: it fills the resources and sets ready, and Start looks up its channels
    // in the one and opens the microphone only with the other.
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info,
           "ModuleAudio::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover
                                                        << " this=" << this);
    if (IsReady())
        Start();
    // Told after Start, when the engine has been asked for, and also when the registration failed.
    room.sinks.Tell(&IAudioEvent::OnAudioJoinConfirm, IsReady());
}

void ModuleAudio::Start()
{
    const std::uint32_t srcId = session->GetUserID();
    UC_LOG(Info, "ModuleAudio::OnRegisterConfirm, meet id: " << srcId);
    sendChannel = resources.GetDefaultChannel(speakerChannel);
    isLodPlaying = false;
    SwtichAudioChannel(listenChannel);
    // Before init each Ask would be refused. The mute flags outlive a session, so the engine is
    // given them anew here.
    adapter.init(room.config.m_nAudioCodec);
    adapter.Ask(&IAudioEngine::SetSrcId, srcId);
    adapter.Ask(&IAudioEngine::MuteMic, micMuted);
    adapter.Ask(&IAudioEngine::MuteSpeaker, speakerMuted);
    // With a playback already running, micPending is left standing, and whenEndLod opens the
    // microphone later.
    if (resources.FindByName(playbackChannel))
        whenBeginLod();
    else if (std::exchange(micPending, false))
        MicOpen();
}

// A microphone that rests for a playback, or is awaited, is closed like an open one: it must not wake in the next
// lesson.
void ModuleAudio::OnUnRegister(std::uint32_t reason)
{
    // Must be read before the base clears ready. With a ready session the wish is dropped; a wish
    // made while still waiting for one is kept.
    micPending &= !IsReady();
    ModuleBase::OnUnRegister(reason);
    adapter.Ask(&IAudioEngine::StopMic);
}

void ModuleAudio::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    // Applied first, so that the channel of a playback just added is found when whenBeginLod wants
    // to join it.
    ModuleBase::OnUpdateResource(updates);
    for (const auto &[action, record] : updates)
        if (record.IsChannel(playbackChannel) && action == UT_ADD)
            whenBeginLod();
        else if (record.IsChannel(playbackChannel) && action == UT_REMOVE)
            whenEndLod();
}

void ModuleAudio::SwtichAudioChannel(std::string_view wanted)
{
    const auto ask = [this](std::uint32_t action, std::string_view name) {
        if (const auto channel = resources.FindByName(name))
            UpdateResource({action, *channel});
    };
    // The other channels are left before the wanted one is joined. For VOIP_SPEAKER that means
    // leaving A_LIVE_ON_DEMAND and VOIP_LISTEN, then joining. A channel without a record is passed
    // over, so nothing is asked for a playback that does not exist.
    for (const std::string_view name : {playbackChannel, listenChannel, speakerChannel})
        if (name != wanted)
            ask(UT_LEAVE_CHANNEL, name);
    ask(UT_JOIN_CHANNEL, wanted);
}

void ModuleAudio::SendAudio(std::string_view packet)
{
    if (IsReady() && !micMuted)
        SendData(sendChannel, DATA_AUDIO, packet);
}

void ModuleAudio::OnData(std::uint32_t, UserId, std::string_view data)
{
    adapter.Ask(&IAudioEngine::PlayData, CDataPackage::Wrap(data));
}

// The microphone. The engine tells that it has opened or closed from within the call.

bool ModuleAudio::MicOpen()
{
    UC_LOG(Info, "ModuleAudio::MicOpen this=" << this);
    if (!IsReady()) {
        micPending = true;
        return true;
    }
    // An open microphone counts as success without asking the engine again.
    return micOpened || adapter.Ask(&IAudioEngine::StartMic);
}

bool ModuleAudio::MicClose()
{
    UC_LOG(Info, "ModuleAudio::MicClose this=" << this);
    // Also withdraws a microphone that rests for a playback, so that whenEndLod does not open it
    // again.
    micPending = false;
    return adapter.Ask(&IAudioEngine::StopMic);
}

void ModuleAudio::OnDeviceControl(ControlOperation operation)
{
    if (operation == CONTROL_OPEN_MIC)
        MicOpen();
    else if (operation == CONTROL_CLOSE_MIC)
        MicClose();
}

// The application hears of it last: it may close the microphone there.
void ModuleAudio::whenMicOpened()
{
    UC_LOG(Info, "Audio.ModuleAudio::whenMicOpened this=" << this);
    // Set before the application hears of it: a MicClose from within OnMicOpened must find the
    // flag, or the closing would go unreported.
    micOpened = true;
    SwtichAudioChannel(micMuted ? listenChannel : speakerChannel);
    if (room.sinks.Has<IAudioEvent>())
        room.SetDeviceStatus(STATUS_MIC_OPEN, true);
    room.sinks.Tell(&IAudioEvent::OnMicOpened);
}

void ModuleAudio::whenMicClosed()
{
    UC_LOG(Info, "ModuleAudio::whenMicClosed this=" << this);
    SwtichAudioChannel(isLodPlaying ? playbackChannel : listenChannel);
    // The exchange stands first so that the flag falls even without an audio sink. A stop of a
    // microphone that was not open changes the channel at most, and is not reported.
    if (!std::exchange(micOpened, false) || !room.sinks.Has<IAudioEvent>())
        return;
    room.SetDeviceStatus(STATUS_MIC_OPEN, false);
    room.sinks.Tell(&IAudioEvent::OnMicClosed);
}

bool ModuleAudio::MuteMic(bool mute)
{
    if (!IsReady())
        return false;
    UC_LOG(Info, "ModuleAudio::MuteMic this=" << this);
    micMuted = mute;
    adapter.Ask(&IAudioEngine::MuteMic, mute);
    // During a playback the module stays on that channel; only the flag and the engine change.
    if (!isLodPlaying)
        SwtichAudioChannel(mute ? listenChannel : speakerChannel);
    return true;
}

// Playback on demand

void ModuleAudio::whenBeginLod()
{
    UC_LOG(Info, "Audio.ModuleAudio::whenBeginLod this=" << this);
    // Set before StopMic, because whenMicClosed reads it to choose the playback channel. That is
    // why an open microphone needs no switch here.
    isLodPlaying = true;
    if (!micOpened)
        return SwtichAudioChannel(playbackChannel);
    micPending = true;
    adapter.Ask(&IAudioEngine::StopMic);
}

// The channel first: the microphone may not start again.
void ModuleAudio::whenEndLod()
{
    UC_LOG(Info, "Audio.ModuleAudio::whenEndLod this=" << this);
    isLodPlaying = false;
    SwtichAudioChannel(micOpened ? speakerChannel : listenChannel);
    if (std::exchange(micPending, false))
        MicOpen();
}

// The rest

bool ModuleAudio::MuteSpeaker(bool mute)
{
    speakerMuted = mute;
    adapter.Ask(&IAudioEngine::MuteSpeaker, mute);
    return true;
}

int ModuleAudio::GetVolume(int (IAudioEngine::*question)(std::uint16_t &))
{
    std::uint16_t volume = 0;
    // The engine writes into volume by reference; if it is not there, the 0 stays.
    adapter.Ask(question, volume);
    return volume;
}

bool ModuleAudio::PlayMusic(const std::string &file, const std::string &catalog, bool broadcast, const std::string &how)
{
    // The engine decides first: when it refuses, the room is not told, even with broadcast set.
    if (!adapter.PlayMusic(file, how))
        return false;
    if (broadcast)
        room.PlayMusic(catalog);
    return true;
}

bool ModuleAudio::StopMusic()
{
    room.StopMusic();
    return adapter.StopMusic();
}
