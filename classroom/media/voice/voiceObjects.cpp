/*
 * Makes the voice objects by kind. Engines are shared: callers get the same one while somebody
 * holds it.
 */
#include "classroom/media/voice/voiceObjects.h"

#include "classroom/media/voice/VOE_EqMixer.h"
#include "classroom/media/voice/VoiceDevice.h"
#include "classroom/media/voice/VoiceDeviceMgr.h"

std::shared_ptr<IVoiceObject> CreateVoiceObject(VoiceObjectKind kind)
{
    switch (kind) {
    case VoiceObjectKind::Engine: return CreateVoiceEngine();
    case VoiceObjectKind::EqMixer: return std::make_shared<CVOE_EqMixer>();
    case VoiceObjectKind::Device: return std::make_shared<CVoiceDevice>();
    case VoiceObjectKind::DeviceMgr: return std::make_shared<CVoiceDeviceMgr>();
    }
    // Reached only by a value that is none of the enumerators.
    return nullptr;
}

std::shared_ptr<CVOE_Engine> CreateVoiceEngine()
{
    static std::mutex mutex;
    // Weak, so that this does not keep the engine alive; after the last holder lets go, the next
    // call makes another.
    static std::weak_ptr<CVOE_Engine> held;
    const std::lock_guard lock(mutex);
    auto engine = held.lock();
    if (!engine)
        held = engine = std::make_shared<CVOE_Engine>();
    return engine;
}
