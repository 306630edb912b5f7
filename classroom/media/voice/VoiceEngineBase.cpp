/*
 * Moves sound between the device's threads and the channels. A piece from the microphone is
 * scaled, cleaned and encoded for each sending channel, and leaves through SendPacket; received
 * packets wait in their channel's receiver until the speaker's thread asks for a piece, into which
 * all channels are mixed. One mutex guards the channels, volumes, options and meters, while the
 * recording and playing flags belong to the controlling thread. Starting, stopping or deleting a
 * channel ends in RunDevices, which makes the devices follow.
 */
#include "classroom/media/voice/VoiceEngineBase.h"

#include <array>

namespace {

constexpr int longestMicrophoneGap = 25; // pieces

// The answer counts in the module's own list, and -1 stands for the default entry that callers see
// first. Index 0 or less gives -1 and index 3 gives 2; a name found at place 2 gives 2 whatever
// the index. An unknown name falls back to the index.
int deviceIndex(const std::vector<DeviceInfo> &devices, int index, const std::string &uniqueName)
{
    const auto named = std::ranges::find(devices, uniqueName, &DeviceInfo::uniqueName);
    return !uniqueName.empty() && named != devices.end() ? int(named - devices.begin()) : std::max(index, 0) - 1;
}

float gain(unsigned volume, bool muted) { return muted ? 0 : float(volume) / 255; }

} // namespace

// In single precision, or 50 would become 127.
unsigned CVoiceEngineBase::ToDeviceVolume(unsigned volume)
{
    return unsigned(std::min(float(volume) * 2.55f + 0.5f, 255.f));
}

// Undoes ToDeviceVolume: 50 is kept as 128, and 128 / 2.55 + 0.5 is about 50.7, which is cut to 50
// again.
int CVoiceEngineBase::FromDeviceVolume(unsigned volume) { return int(std::min(float(volume) / 2.55f + 0.5f, 100.f)); }

int CVoiceEngineBase::SetVadStatus(bool on)
{
    return Set(processing.detection, on ? Detection::Conventional : Detection::Off);
}

int CVoiceEngineBase::SetRxNsStatus(int channel, bool on)
{
    return WithChannel(channel, [&](Channel &found) {
        // The options are replaced as a whole, so the gain is read back and handed in again, or it
        // would be lost.
        return found.receiver.SetProcessing({.suppressNoise = on, .gain = found.receiver.GetProcessing().gain});
    });
}

int CVoiceEngineBase::GetRxNsStatus(int channel, bool &on)
{
    return WithChannel(channel, [&](Channel &found) {
        on = found.receiver.GetProcessing().suppressNoise;
        return true;
    });
}

int CVoiceEngineBase::SetRxAgcStatus(int channel, bool on)
{
    return WithChannel(channel, [&](Channel &found) {
        return found.receiver.SetProcessing(
            {.suppressNoise = found.receiver.GetProcessing().suppressNoise, .gain = on ? Gain::Adaptive : Gain::Off});
    });
}

int CVoiceEngineBase::GetRxAgcStatus(int channel, bool &on)
{
    return WithChannel(channel, [&](Channel &found) {
        on = found.receiver.GetProcessing().gain != Gain::Off;
        return true;
    });
}

int CVoiceEngineBase::SetRecordingDevice(int index, const std::string &uniqueName)
{
    return voeResult(device && device->SetRecordingDevice(deviceIndex(device->RecordingDevices(), index, uniqueName)));
}

int CVoiceEngineBase::SetPlayoutDevice(int index, const std::string &uniqueName)
{
    return voeResult(device && device->SetPlayoutDevice(deviceIndex(device->PlayoutDevices(), index, uniqueName)));
}

int CVoiceEngineBase::GetSpeechOutputLevel(int channel, unsigned &level)
{
    if (channel == -1)
        return Set(level, outputMeter.level);
    return WithChannel(channel, [&](Channel &found) {
        level = found.receiver.GetLevel();
        return true;
    });
}

bool CVoiceEngineBase::CleanCaptured(std::span<std::int16_t> pieces)
{
    std::unique_lock lock(mutex);
    auto wanted = processing;
    // With echo control on, a start or stop of the speaker changes what is wanted, and so brings a
    // new processor.
    wanted.cancelEcho = wanted.cancelEcho && hasEcho;
    playedAhead = 0;
    auto used = wanted == configured ? processor : nullptr;
    lock.unlock();

    // Made outside the lock, so that the speaker's thread need not wait for it. Default options
    // need no processor, and the piece then counts as voiced.
    if (!used && wanted != media::VoiceProcessor::Options{}) {
        used = media::VoiceProcessor::create(voiceRate);
        if (used)
            used->configure(wanted);
    }
    configured = wanted;
    Set(processor, used);
    // The local pointer keeps the processor alive if the speaker's thread drops it meanwhile.
    return !used || used->clean(pieces, device ? device->EchoDelay() : std::chrono::milliseconds());
}

void CVoiceEngineBase::RecordedDataIsAvailable(media::SampleSpan captured)
{
    std::array<std::int16_t, voicePiece> piece{};
    std::unique_lock lock(mutex);
    media::mixInto(piece, captured, gain(micVolume, micMuted));
    lock.unlock();

    const bool voiced = CleanCaptured(piece);
    // Comes after the cleaning, which would otherwise work on the added sound too.
    const bool added = AddToCaptured(piece);
    lock.lock();
    inputMeter.Add(piece);
    lock.unlock();
    Send(piece, voiced || added);
}

void CVoiceEngineBase::Send(media::SampleSpan piece, bool voiced)
{
    std::vector<std::pair<int, media::Bytes>> packets;
    std::unique_lock lock(mutex);
    for (auto &[id, channel] : channels)
        if (channel.sender && channel.sender->sending)
            if (auto packet = channel.sender->Add(piece, voiced))
                packets.emplace_back(id, std::move(*packet));
    lock.unlock();
    // SendPacket runs after unlocking because an override may call methods that take the mutex,
    // which is not recursive.
    for (const auto &[id, packet] : packets)
        SendPacket(id, packet);
}

void CVoiceEngineBase::NeedMorePlayData(std::span<std::int16_t> piece)
{
    std::ranges::fill(piece, 0);
    AddToPlayout(piece);

    std::unique_lock lock(mutex);
    for (auto &[id, channel] : channels)
        channel.receiver.MixInto(piece);
    // Measured before the speaker's gain, so muting the speaker does not lower the level.
    outputMeter.Add(piece);
    media::amplify(piece, gain(speakerVolume, speakerMuted));
    // The 26th piece since the microphone's last one drops the processor; CleanCaptured makes a
    // fresh one when the microphone delivers again.
    if (processor && ++playedAhead > longestMicrophoneGap)
        processor.reset();
    const auto listener = processor;
    lock.unlock();
    // It hears the piece after the gain, as the speaker will play it, since that is the echo to be
    // found.
    if (listener)
        listener->played(piece);
}

void CVoiceEngineBase::Terminate()
{
    // With no channel left, RunDevices stops whatever runs. A second call finds nothing to stop.
    std::unique_lock lock(mutex);
    channels.clear();
    lock.unlock();
    RunDevices();
}

int CVoiceEngineBase::CreateChannelWithCodec(int &channel, int payloadType, PcmFormat format)
{
    auto encoder = CreateVoiceEncoder(payloadType);
    if (!encoder || format != PcmFormat{encoder->sampleRate(), 1})
        return VOE_FAILED;
    Channel made;
    made.sender.emplace(payloadType, std::move(encoder));
    return AddChannel(channel, std::move(made));
}

int CVoiceEngineBase::DeleteChannel(int channel)
{
    std::unique_lock lock(mutex);
    const bool deleted = channels.erase(channel);
    lock.unlock();
    RunDevices();
    return voeResult(deleted);
}

int CVoiceEngineBase::SetSSRC(int channel, std::uint32_t ssrc)
{
    return WithChannel(channel, [&](Channel &found) {
        if (found.sender)
            found.sender->header.ssrc = ssrc;
        return found.sender.has_value();
    });
}

int CVoiceEngineBase::Receive(int channel, media::ByteSpan packet)
{
    return WithChannel(channel, [&](Channel &found) { return found.receiver.Receive(packet); });
}

int CVoiceEngineBase::WithChannel(int channel, const std::function<bool(Channel &)> &action)
{
    // The action runs under the lock, so it must not call Set or WithChannel, which would lock the
    // mutex a second time.
    const std::lock_guard lock(mutex);
    const auto found = channels.find(channel);
    return voeResult(found != channels.end() && action(found->second));
}

int CVoiceEngineBase::AddChannel(int &channel, Channel made)
{
    // RunDevices uses the device unchecked and relies on this: without a device there is no
    // channel that could want it.
    if (!device)
        return VOE_FAILED;
    const std::lock_guard lock(mutex);
    // One above the highest: channels 0 and 2 are followed by 3. A deleted highest number is given
    // out again.
    channel = channels.empty() ? 0 : channels.rbegin()->first + 1;
    channels.emplace(channel, std::move(made));
    return 0;
}

int CVoiceEngineBase::SetSending(int channel, bool on)
{
    const int result = WithChannel(channel, [&](Channel &found) {
        if (found.sender)
            found.sender->sending = on;
        return found.sender.has_value();
    });
    RunDevices();
    return on && !recording ? VOE_FAILED : result;
}

int CVoiceEngineBase::SetPlaying(int channel, bool on)
{
    const int result = WithChannel(channel, [&](Channel &found) {
        found.receiver.SetPlaying(on);
        return true;
    });
    RunDevices();
    return on && !playing ? VOE_FAILED : result;
}

// Without the lock, because a device that stops waits for its thread.
void CVoiceEngineBase::RunDevices()
{
    bool record = false, play = false;
    std::unique_lock lock(mutex);
    for (const auto &[id, channel] : channels) {
        record = record || (channel.sender && channel.sender->sending);
        play = play || channel.receiver.IsPlaying();
    }
    lock.unlock();

    if (recording && !record)
        device->StopRecording();
    if (playing && !play)
        device->StopPlayout();
    // A device that did not start is tried again at the next call, as long as a channel wants it.
    recording = record && (recording || device->StartRecording(*this));
    playing = play && (playing || device->StartPlayout(*this));

    lock.lock();
    // A copy of the flag for CleanCaptured to read under the lock. The meters are cleared only
    // now, when a stopped device's thread can no longer add to them.
    hasEcho = playing;
    if (!recording)
        inputMeter = {};
    if (!playing)
        outputMeter = {};
}
