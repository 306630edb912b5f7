#pragma once

#include "classroom/room/audio/AudioOperations.h"
#include "classroom/room/playback/LodOperations.h"
#include "classroom/room/share/AsOperations.h"
#include "classroom/room/video/VideoOperations.h"

// The modules' share of IRoutine.
class AllModuleOperations : public AudioOperations, public VideoOperations, public AsOperations, public LodOperations
{
protected:
    ~AllModuleOperations() = default;
};
