#pragma once

#include "classroom/media/voice/VOE_Engine.h"

/// CVOE_Engine, CVOE_EqMixer, CVoiceDevice and CVoiceDeviceMgr.
enum class VoiceObjectKind { Engine, EqMixer, Device, DeviceMgr };

/// A new object, but the one engine for as long as anybody holds it. Any thread may ask.
std::shared_ptr<IVoiceObject> CreateVoiceObject(VoiceObjectKind kind);
std::shared_ptr<CVOE_Engine> CreateVoiceEngine();
