#pragma once

#include "messaging/base/Clock.h"

class CPCallManager;

/// Snapshots and recordings of the other party's video. They go among the student's own pictures and videos, and a hint
/// tells how it went.
class CallKeepsakes
{
public:
    explicit CallKeepsakes(CPCallManager &manager) : manager(manager) {}
    /// Finishes a recording without a hint: the window may be going too.
    ~CallKeepsakes();

    void takeSnapshot();
    /// False when it does not begin.
    [[nodiscard]] bool startRecording();
    void stopRecording();

private:
    CPCallManager &manager;
    Alarm patience;
    bool isRecording = false;
};
