#pragma once

#include "classroom/media/voice/VoiceEngineBase.h"

/// Playing channels without a sound device. Nothing starts it yet, so it refuses every packet.
class CVOE_EqMixer final : public CVoiceEngineBase
{
public:
    CVOE_EqMixer() : CVoiceEngineBase(std::make_unique<ExternAudioDeviceModuleImpl>()) {}

    int CreateChannel(int &channel) { return CreateWriteChann(channel) == 0 ? StartWriter(channel) : VOE_FAILED; }
    using CVoiceEngineBase::DeleteChannel;
    int ReceivedRTPPacket(int, media::ByteSpan) { return VOE_FAILED; }
};
