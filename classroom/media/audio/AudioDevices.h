#pragma once

#include "classroom/media/audio/AudioPlayout.h"
#include "classroom/media/audio/UcIOSVoiceEngine.h"
#include "classroom/media/devices/UcDeviceManager.h"

/// The voice engine with its lists of devices, and which of them are in use: what the audio engine and its tests of the
/// devices both work on.
class CAudioDevices
{
public:
    struct Side {
        Side(AvDeviceType type, CUcDeviceManagerSink &sink);

        /// The remembered device, else the first; null when there is none.
        CDevice *Activate(const std::string &remembered);
        AudioDeviceStatus Status() const;

        CUcDeviceManager manager;
        CDevice *current = nullptr;
        bool started = false;
    };

    explicit CAudioDevices(CUcDeviceManagerSink &sink);

    /// A side that is started goes on with that device. They fail for null.
    int SetCurrMicphone(const CDevice *device);
    int SetCurrSpeaker(const CDevice *device);

    CUcIOSVoiceEngine voice;
    CAudioPlayout playout{voice};
    Side microphone;
    Side speaker;
    int m_iReaderChannId = -1;
};
