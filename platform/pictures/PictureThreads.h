#pragma once

#include "platform/base/Relay.h"

#include <QPointer>

/// Has the work done on one of the few threads that read pictures. Nothing else waits for these, not even the end of
/// the application: what has not begun by then is left out.
void startOnPictureThread(std::function<void()> work);

/// Whether this is such a thread and the application ends, so that nobody waits for its work.
[[nodiscard]] bool isPictureThreadEnding();

/// Like inBackground(), on these threads. When the asker has gone before the work has begun, it is left out too.
template <typename Work, typename Done>
void onPictureThread(Work work, const QObject *asker, Done done)
{
    const std::function<void(const std::invoke_result_t<Work> &)> ended = done;
    startOnPictureThread([work, asker = QPointer(asker), tell = relayed(asker, ended)] {
        if (asker)
            tell(work());
    });
}
