#pragma once

#include "platform/base/Relay.h"

#include <QThreadPool>

/// The threads for work that blocks or takes long. Qt's global pool is not for that: painting waits for it.
QThreadPool *workerPool();

/// Makes the other forms of a blocking operation: runs it on a worker and hands its result to done, on the thread of
/// the asker and only if the asker still lives. For the form that reports by an event, done emits the signal.
template <typename Work, typename Done>
void inBackground(Work work, const QObject *asker, Done done)
{
    const std::function<void(const std::invoke_result_t<Work> &)> ended = done;
    workerPool()->start([work, tell = relayed(asker, ended)] { tell(work()); });
}
