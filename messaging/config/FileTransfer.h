#pragma once

#include <QString>

#include <functional>
#include <stop_token>

/// A file that goes up or comes down with a request, straight from and to the disk.
struct FileTransfer {
    QString localPath;
    /// On the network's thread. The total is 0 while it is unknown. The end of an upload is told again and again until
    /// the server answers, so that it can be cancelled here at any time.
    std::function<void(qint64 done, qint64 total)> progress = {};
    /// Lets another thread cancel the transfer.
    std::stop_token cancel = {};
};
