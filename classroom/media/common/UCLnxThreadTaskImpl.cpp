/*
 * Runs the tick on a thread of its own, with rests that Wake or the destructor cuts short.
 */
#include "classroom/media/common/UCLnxThreadTaskImpl.h"

CUCLnxThreadTaskImpl::CUCLnxThreadTaskImpl(CUcAVThreadSink tick)
    : thread([this, tick = std::move(tick)] {
          while (running)
              event.Wait(std::max<std::chrono::microseconds>(tick(), shortestRest));
      })
{
}

CUCLnxThreadTaskImpl::~CUCLnxThreadTaskImpl()
{
    running = false;
    // Only after `running` is cleared, since the woken loop must find it false.
    event.Signal();
    thread.join();
}
