#pragma once

#include "platform/base/Background.h"

/// Ends something that has threads on the network, without waiting for them: looking up a host cannot be interrupted.
template <typename Connection>
void closeInBackground(std::unique_ptr<Connection> connection)
{
    if (!connection)
        return;
    connection->stop();
    workerPool()->start([ending = connection.release()] { delete ending; });
}
