#pragma once

#include "classroom/room/share/AsEvent.h"
#include "classroom/room/share/ModuleAs.h"

/// The shared desktop in IRoutine. The screens come from IAsEvent::GetAsCaptureFrame.
class AsOperations : ModuleOperations<ModuleAs>
{
public:
    /// Receivers make no difference between the two forms.
    bool AsBegin(bool isSecondForm) { return module().AsBegin(isSecondForm); }
    bool AsEnd() { return module().AsEnd(); }
    void AsForceKeyFrame() { module().ForceKeyFrame(); }

protected:
    ~AsOperations() = default;
};
