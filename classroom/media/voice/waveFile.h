#pragma once

#include "classroom/media/voice/voiceInterfaces.h"

struct WaveSound {
    PcmFormat format;
    media::Samples samples;
};

/// The sound of a WAV file of 16-bit PCM; nothing for any other file.
std::optional<WaveSound> ReadWave(std::string_view file);
