/*
 * Connects the room with the voice engine: it opens the devices, sends what the microphone
 * records, plays what the room receives and reports states and levels. Init must succeed before
 * most operations do anything; those that need the devices check IsInitialized first. Packets from
 * the microphone arrive in OnSendData on another thread, which is why the sink, the source id and
 * the microphone's mute flag are atomic. A timer drives the level reports, and DeInit takes
 * everything down in the reverse direction.
 */
#include "classroom/media/audio/UcAudioEngine.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/RelativeTimeStamp.h"

#include <utility>

using namespace std::chrono_literals;

int CUcAudioEngine::Init(IAudioEngineSink &room)
{
    UC_LOG(Info, "CUcAudioEngine::Init() m_initialized=" << m_initialized << " this=" << this);
    // The sink is set before the channels are opened, because OpenChannels asks it for the
    // remembered devices.
    sink = &room;
    const bool first = !m_initialized;
    if (first && !OpenChannels()) {
        // With m_initialized still false, this skips the stop calls and their reports to the room,
        // but still cancels the timer, destroys the devices and forgets the sink.
        DeInit();
        return UC_ERROR_FAILURE;
    }
    m_initialized = true;
    room.OnMicDeviceStatusNotify(devices->microphone.Status());
    room.OnSpeakerDeviceStatusNotify(devices->speaker.Status());
    if (first) {
        // Ask refuses until m_initialized is set, so the volume cannot be set any earlier. A
        // second Init leaves the volume as it is.
        SetMicVolume(99);
        UC_LOG(Info, "CUcAudioEngine::Init() success this=" << this);
    }
    return UC_OK;
}

void CUcAudioEngine::DeInit()
{
    // The timer goes first, since ReportLevels uses the devices and the test without checking that
    // they exist.
    levelTimer.Cancel();
    if (m_initialized) {
        // Both stops need m_initialized still true and the sink still set, as they check the one
        // and report through the other. Stopping the microphone also ends the calls on its thread
        // before the devices are destroyed.
        StopSpeaker();
        StopMic();
    }
    m_initialized = false;
    // The test was built on a reference to the devices, so it has to go before them.
    test.reset();
    devices.reset();
    sink = nullptr;
}

bool CUcAudioEngine::OpenChannels()
{
    devices.emplace(static_cast<CUcDeviceManagerSink &>(*this));
    test.emplace(*devices, testEvent);
    IVOE_Engine &voice = devices->voice;
    voice.SetLocalSSRC(m_dwSrcId);
    // Takes the last device of the list: with one speaker that is index 0. The side is not started
    // yet, so nothing begins to play.
    devices->SetCurrSpeaker(devices->speaker.manager.GetDevice(devices->speaker.manager.DeviceCount() - 1));
    voice.sink = this;
    voice.SetEcStatus(false);
    voice.SetNsStatus(false);
    voice.SetAgcStatus(true);
    if (voice.CreateReaderChann(devices->m_iReaderChannId, PAYLOAD_SPEEX_WB, {voiceRate, 1}) != 0) {
        UC_LOG(Error, "CUcAudioEngine::Init() CreateReaderChann failed this=" << this);
        return false;
    }
    sendStatistics.Start("webrtc_send channel " + std::to_string(devices->m_iReaderChannId), 60'000);
    // This marks the devices as active without starting them. StartMic and StartSpeaker pick them
    // up later through GetActiveDevice.
    devices->microphone.Activate(sink.load()->QueryDefaultMic());
    devices->speaker.Activate(sink.load()->QueryDefaultSpeaker());
    // The timer comes last and is not scheduled when a channel fails, so the level reports begin
    // with everything in place.
    return devices->playout.CreateChannels() && levelTimer.Schedule(200ms, 0, [this] { ReportLevels(); }) == UC_OK;
}

int CUcAudioEngine::SetSrcId(std::uint32_t srcId)
{
    m_dwSrcId = srcId;
    UC_LOG(Info, "CUcAudioEngine::SetSrcId, m_dwSrcId=" << srcId << " this=" << this);
    // Before Init the id is just kept; OpenChannels gives it to the voice engine later.
    if (devices)
        devices->voice.SetLocalSSRC(srcId);
    return UC_OK;
}

int CUcAudioEngine::CheckVoiceEngine()
{
    UC_CHECK(devices, UC_ERROR_FAILURE);
    return UC_OK;
}

int CUcAudioEngine::StartSpeaker()
{
    UC_LOG(Info, "CUcAudioEngine::StartSpeaker() this=" << this);
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    const std::uint32_t began = GetTickCount();
    CAudioDevices::Side &speaker = devices->speaker;
    CDevice *device = speaker.manager.GetActiveDevice();
    if (!device)
        device = speaker.Activate(sink.load()->QueryDefaultSpeaker());
    if (!device) {
        UC_LOG(Error, "CUcAudioEngine do not has a spk device this=" << this);
        return UC_ERROR_FAILURE;
    }
    // The exchange stores the device and yields the former one, so the voice engine is told only
    // of a change. After StopSpeaker the former one is null, and the device is passed on again.
    if (std::exchange(speaker.current, device) != device)
        devices->SetCurrSpeaker(device);
    speaker.started = devices->playout.Start();
    if (!speaker.started) {
        // Start gives up at the first channel that fails, so the ones already playing are stopped
        // here.
        devices->playout.Stop();
        Report(AV_DEVICE_TYPE_SPEAKER, AudioDeviceStatus::None);
        return UC_ERROR_FAILURE;
    }
    Report(AV_DEVICE_TYPE_SPEAKER, AudioDeviceStatus::Opened);
    // The device is remembered only once it has really opened, so a failed start does not replace
    // the saved choice.
    sink.load()->SaveDefaultSpeaker(device->GetUniqueName());
    UC_LOG(Info, "Profiling: open speaker cost time: " << GetTickCount() - began << " this=" << this);
    return UC_OK;
}

int CUcAudioEngine::StopSpeaker()
{
    UC_LOG(Info, "CUcAudioEngine::StopSpeaker() this=" << this);
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    devices->speaker.started = false;
    devices->speaker.current = nullptr;
    devices->playout.Stop();
    Report(AV_DEVICE_TYPE_SPEAKER, AudioDeviceStatus::Closed);
    return UC_OK;
}

int CUcAudioEngine::MuteSpeaker(bool muted)
{
    UC_LOG(Info, "CUcAudioEngine::MuteSpeaker(" << muted << ") this=" << this);
    // The channels go on playing; PlayData drops the packets instead. This works before Init too.
    speakerMuted = muted;
    return UC_OK;
}

int CUcAudioEngine::PlayData(const CDataPackage &packet)
{
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    // Dropped packets count as success. They do not reach the playout, so they take no record and
    // renew no level reports.
    if (speakerMuted || !test->LetsRoomPlay())
        return UC_OK;
    return devices->playout.Play(media::asBytes(packet.FlattenPackage()), m_dwSrcId);
}

int CUcAudioEngine::StartMic()
{
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    const int channel = devices->m_iReaderChannId;
    UC_LOG(Info, "CUcAudioEngine::StartMic m_iReaderChannId=" << channel << " this=" << this);
    CAudioDevices::Side &microphone = devices->microphone;
    CDevice *device = microphone.manager.GetActiveDevice();
    if (!device)
        device = microphone.Activate(sink.load()->QueryDefaultMic());
    if (!device) {
        UC_LOG(Error, "CUcAudioEngine did not has a mic device this=" << this);
        return UC_ERROR_FAILURE;
    }
    if (std::exchange(microphone.current, device) != device)
        devices->SetCurrMicphone(device);
    // Set after SetCurrMicphone, so that on a fresh start the call above merely passes the device
    // on and the reader is started once, below.
    microphone.started = true;
    if (devices->voice.StartReader(channel) != 0) {
        UC_LOG(Error, "CUcAudioEngine::StartMic  m_pVoeEngine->StartReader(" << channel << ") failed this=" << this);
        return UC_ERROR_FAILURE;
    }
    Report(AV_DEVICE_TYPE_MIC, AudioDeviceStatus::Opened);
    sink.load()->SaveDefaultMic(device->GetUniqueName());
    return UC_OK;
}

int CUcAudioEngine::StopMic()
{
    UC_LOG(Info, "CUcAudioEngine::StopMic this=" << this);
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    devices->microphone.started = false;
    if (devices->voice.StopReader(devices->m_iReaderChannId) != 0)
        return UC_ERROR_FAILURE;
    // Reached only when the reader has stopped. If it fails, the device stays current and the room
    // gets no Closed.
    devices->microphone.current = nullptr;
    Report(AV_DEVICE_TYPE_MIC, AudioDeviceStatus::Closed);
    return UC_OK;
}

int CUcAudioEngine::MuteMic(bool muted)
{
    UC_LOG(Info, "CUcAudioEngine::MuteMic(" << muted << ") this=" << this);
    // The microphone keeps recording and its level is still reported; OnSendData drops the
    // packets.
    micMuted = muted;
    return UC_OK;
}

int CUcAudioEngine::SetAgcFlag(bool on)
{
    UC_LOG(Info, "CUcAudioEngine::SetAgcFlag(" << on << ") this=" << this);
    return Ask(&IVoiceOptions::SetAgcStatus, on);
}

int CUcAudioEngine::SetVadFlag(bool on)
{
    UC_LOG(Info, "CUcAudioEngine::SetVadFlag(" << on << ") this=" << this);
    return Ask(&IVoiceOptions::SetVadStatus, on);
}

void CUcAudioEngine::RefreshDevices()
{
    UC_LOG(Info, "CUcAudioEngine::RefreshDevices this=" << this);
    if (!devices)
        return;
    devices->speaker.manager.RefreshDevices();
    devices->microphone.manager.RefreshDevices();
}

CUcDeviceManager *CUcAudioEngine::GetDevices(AvDeviceType type)
{
    if ((type != AV_DEVICE_TYPE_MIC && type != AV_DEVICE_TYPE_SPEAKER) || !IsInitialized())
        return nullptr;
    return &(type == AV_DEVICE_TYPE_MIC ? devices->microphone : devices->speaker).manager;
}

int CUcAudioEngine::ApplyChange(const AudioSettings &settings)
{
    UC_LOG(Info, "CUcAudioEngine::ApplyChange this=" << this);
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    SetAgcFlag(settings.agc);
    SetNsFlag(settings.ns);
    SetAecFlag(settings.aec);
    SetVadFlag(settings.vad);

    const auto chosenAnew = [this](CAudioDevices::Side &side, AvDeviceType type) {
        if (side.manager.DeviceCount() <= 1) {
            Report(type, AudioDeviceStatus::None);
            return false;
        }
        CDevice *active = side.manager.GetActiveDevice();
        // True only when another device has become active. The current one is then not null, which
        // the uses below rely on; with no active device it stays as it was.
        return active && std::exchange(side.current, active) != active;
    };
    if (chosenAnew(devices->microphone, AV_DEVICE_TYPE_MIC)) {
        sink.load()->SaveDefaultMic(devices->microphone.current->GetUniqueName());
        // A started microphone goes over to the new device at once, a stopped one at its next
        // start.
        devices->SetCurrMicphone(devices->microphone.current);
    }
    if (chosenAnew(devices->speaker, AV_DEVICE_TYPE_SPEAKER)) {
        sink.load()->SaveDefaultSpeaker(devices->speaker.current->GetUniqueName());
        devices->SetCurrSpeaker(devices->speaker.current);
    }
    return UC_OK;
}

void CUcAudioEngine::OnSendData(int, media::ByteSpan packet)
{
    if (micMuted)
        return;
    // The length is checked before the header is read, because the result is dereferenced without
    // a check.
    if (packet.size() < voicePackets::shortestPacket) {
        UC_LOG(Error, "webrtc send speex len " << packet.size() << "less then 25");
        return;
    }
    media::RtpHeader header = *media::RtpHeader::read(packet);
    const media::ByteSpan speex = packet.subspan(CUcIOSVoiceEngine::payloadOffset);
    // The test is asked first, so it sees packets of every payload type. What it takes does not go
    // to the room.
    if (test->Takes(header, speex) || header.payloadType != PAYLOAD_SPEEX_WB)
        return;
    unsigned level = 0;
    devices->voice.GetSpeechInputLevel(level);
    // The id is read anew for each packet, so SetSrcId takes effect while the microphone is
    // running.
    header.ssrc = m_dwSrcId;
    const media::Bytes wire = voicePackets::toWire(header, level, CRelativeTimeStamp::GetRelativeTimestamp(), speex);
    sink.load()->SendData(CDataPackage::Wrap(media::asText(wire)));
    sendStatistics.Count();
}

void CUcAudioEngine::OnDeviceAddNotice(CDevice &device, int count)
{
    deviceSink.OnDeviceAddNotice(device, count);
    Report(device.GetDeviceType(), AudioDeviceStatus::Available);
    UC_LOG(Info, "CUcAudioEngine::OnDeviceAddNotice Count=" << count << " this=" << this);
}

void CUcAudioEngine::OnDeviceRemoveNotice(CDevice &device, int count)
{
    const AvDeviceType type = device.GetDeviceType();
    if (CAudioDevices::Side &side = type == AV_DEVICE_TYPE_MIC ? devices->microphone : devices->speaker;
        side.current == &device) {
        // Cleared before the others are told, so no pointer to the removed device stays behind and
        // the next start passes its replacement on. Removing the device in use can bring two
        // reports, Removed and then None.
        side.current = nullptr;
        Report(type, AudioDeviceStatus::Removed);
    }
    test->OnDeviceRemoved(device);
    deviceSink.OnDeviceRemoveNotice(device, count);
    if (count <= 1)
        Report(type, AudioDeviceStatus::None);
    UC_LOG(Info, "CUcAudioEngine::OnDeviceRemoveNotice Count=" << count << " this=" << this);
}

bool CUcAudioEngine::IsInitialized() const
{
    if (!m_initialized)
        UC_LOG(Error, "CUcAudioEngine engine did not init this=" << this);
    return m_initialized;
}

void CUcAudioEngine::Report(AvDeviceType type, AudioDeviceStatus status)
{
    if (type == AV_DEVICE_TYPE_MIC)
        sink.load()->OnMicDeviceStatusNotify(status);
    else
        sink.load()->OnSpeakerDeviceStatusNotify(status);
}

void CUcAudioEngine::ReportLevels()
{
    unsigned input = 0, output = 0;
    devices->voice.GetSpeechInputLevel(input);
    devices->voice.GetSpeechOutputLevel(-1, output);
    IAudioEngineSink &room = *sink;
    // The voice engine keeps its last input level after the reader stops, so without this check an
    // old level would go on being reported.
    if (devices->microphone.started || test->UsesMicrophone()) {
        // Brings the voice engine's level to the room's scale of 0 to 90: a 7 is reported as 70.
        room.OnMicLevelIndication(input * 10);
        test->OnMicLevel(input * 10);
    }
    test->OnPlayoutLevel(output * 10);
    room.OnPlayoutLevelIndication(output * 10);
    devices->playout.ReportLevels(room);
}

int CUcAudioEngine::AskVolume(int (IVoiceOptions::*operation)(), std::uint16_t &volume)
{
    // Set first, so a caller that ignores the error reads 0 and not an old value.
    volume = 0;
    if (!IsInitialized())
        return UC_ERROR_FAILURE;
    volume = std::uint16_t((devices->voice.*operation)());
    return UC_OK;
}
