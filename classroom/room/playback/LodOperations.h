#pragma once

#include "classroom/room/playback/ModuleLod.h"

/// Playback on demand in IRoutine. Times are in milliseconds.
class LodOperations : ModuleOperations<ModuleLod>
{
public:
    bool LodPlay(Text id, std::uint32_t startTime, std::int32_t playTimes)
    {
        return module().PlayLod(id, startTime, playTimes);
    }
    bool LodSkip(Text id, std::uint32_t time) { return module().SkipLod(id, time); }
    bool LodStop(Text id) { return module().StopLod(id); }
    bool LodPause(Text id) { return module().PauseLod(id); }
    bool LodAddItem(Text name, Text url) { return module().AddLocalLodItem(name, url); }
    bool LodRemoveItem(Text id) { return module().RemoveLodItem(id); }
    void LodGetParam(int &width, int &height, int &frameRate, bool &flag)
    {
        const ModuleLod::Parameters &now = module().GetParam();
        std::tie(width, height, frameRate, flag) = std::tie(now.width, now.height, now.frameRate, now.flag);
    }
    void LodSetParam(int width, int height, int frameRate, bool flag)
    {
        module().SetParam({width, height, frameRate, flag});
    }

protected:
    ~LodOperations() = default;
};
