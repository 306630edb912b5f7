#pragma once

// The numbers are those that the application and the signalling share.

enum class CPCallType { Voice, Video, Content };

enum class CPCallStatus {
    Idle = 0,
    New = 1,
    Inviting = 2,
    Negotiating = 4,
    /// The path is known, and the callee is asked to answer.
    Connected = 5,
    Accepted = 6,
};

enum class CPCallReason { None = 0, Timeout = 2, Hangup = 3, Reject = 4, Busy = 5, Failure = 6 };
enum class CPCallConnectType { None, Direct, Relay };
enum class CPCallNetworkStatus { Normal, Unavailable, Bad };

/// What one party tells the other during a call.
enum class CPCallDataStatus { Mute, Unmute, VideoPause, VideoResume };
