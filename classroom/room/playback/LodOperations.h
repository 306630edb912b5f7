#pragma once

#include "classroom/room/playback/ModuleLod.h"

// Playback on demand in IRoutine. Times are in milliseconds.
class LodOperations : ModuleOperations<ModuleLod>
{
public:
    bool LodPlay(const std::string &id, std::uint32_t startTime, std::int32_t playTimes)
    {
        return module().PlayLod(id, startTime, playTimes);
    }
    bool LodSkip(const std::string &id, std::uint32_t time) { return module().SkipLod(id, time); }
    bool LodStop(const std::string &id) { return module().StopLod(id); }
    bool LodPause(const std::string &id) { return module().PauseLod(id); }
    bool LodAddItem(const std::string &name, const std::string &url) { return module().AddLocalLodItem(name, url); }
    bool LodRemoveItem(const std::string &id) { return module().RemoveLodItem(id); }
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
