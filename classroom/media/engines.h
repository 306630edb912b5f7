#pragma once

#include "classroom/media/audio/AudioEngine.h"
#include "classroom/media/video/VideoEngine.h"

/// How the room gets at sound and picture, on the engine's main thread. There is one engine of each kind; when its last
/// holder lets go, it closes its devices and forgets its sink and renderers.
std::shared_ptr<IAudioEngine> CreateAudioEngine();
std::shared_ptr<IVideoEngine> CreateVideoEngine();
