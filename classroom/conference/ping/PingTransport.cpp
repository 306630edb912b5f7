/*
 * Closes an attempt by timer and begins the next; an answer of albTryLater closes it at once and
 * waits 0.5, 1, 2 seconds and so on.
 */
#include "classroom/conference/ping/PingTransport.h"

void CPingTransport::RetryAfter(EngineClock::duration delay)
{
    timer.Schedule(delay, 1, [this] {
        Close();
        Connect();
    });
}

void CPingTransport::Answer(const PingAnswer &answer)
{
    if (answer.chosen.result != int(albTryLater))
        return owner.HandleResponse(answer);
    Close();
    RetryAfter(std::exchange(backOff, 2 * backOff));
}

void CPingTransport::OnReleased()
{
    timer.Cancel();
    Close();
}
