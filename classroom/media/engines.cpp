/*
 * Hands out the multimedia manager's two engines as shared pointers whose deleter closes the
 * engine and frees nothing.
 */
#include "classroom/media/engines.h"

#include "classroom/media/UcMultimediaManager.h"

namespace {

template <class Engine>
std::shared_ptr<Engine> share(Engine CUcMultimediaManager::*member)
{
    static std::weak_ptr<Engine> held;
    if (auto engine = held.lock())
        return engine;
    auto manager = GetMultimediaManager();
    Engine *const own = &(*manager.*member);
    // The engine is a member of the manager, so the deleter holds the manager until DeInit is
    // done. The weak `held` keeps the deleter itself alive, hence the explicit reset.
    const std::shared_ptr<Engine> engine(own, [manager](Engine *released) mutable {
        released->DeInit();
        manager.reset(); // this function lasts as long as `held`
    });
    held = engine;
    return engine;
}

} // namespace

std::shared_ptr<IAudioEngine> CreateAudioEngine() { return share(&CUcMultimediaManager::audio); }

std::shared_ptr<IVideoEngine> CreateVideoEngine() { return share(&CUcMultimediaManager::video); }
