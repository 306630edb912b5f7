#pragma once

// The modules' share of IRoutine.
class AllModuleOperations
{
protected:
    ~AllModuleOperations() = default;
};
