#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/base/TimerWrapper.h"
#include "classroom/conference/ping/PingTexts.h"

/// A road to the load balancer. It asks again and again until its owner lets go of it, which he may do in his calls.
class CPingTransport : public CReferenceControlTimerDeleteT<>
{
public:
    class Owner
    {
    public:
        virtual void HandleResponse(const PingAnswer &answer) = 0;
        virtual void HandlePingInfo(std::string_view xml) = 0;

    protected:
        ~Owner() = default;
    };

    /// Begins one attempt.
    virtual void Connect() = 0;

protected:
    static constexpr std::chrono::seconds longestAttempt{30}, afterFailure{1};

    explicit CPingTransport(Owner &owner) : owner(owner) {}

    /// Ends the attempt.
    virtual void Close() = 0;
    void RetryAfter(EngineClock::duration delay);
    /// Hands the answer on, unless the load balancer asks to be tried later.
    void Answer(const PingAnswer &answer);

    Owner &owner;

private:
    void OnReleased() override;

    CTimerWrapper timer;
    EngineClock::duration backOff = std::chrono::milliseconds(500);
};
