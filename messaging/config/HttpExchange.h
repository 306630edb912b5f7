#pragma once

#include "platform/base/WorkQueue.h"

#include <QNetworkAccessManager>
#include <QNetworkRequest>

#include <atomic>
#include <shared_mutex>

/// What came back; status 0 when nothing did.
struct HttpReply {
    bool isSuccess() const { return status >= 200 && status < 300; }

    int status = 0;
    QByteArray body;
    bool timedOut = false;
};

/// Carries requests out while their callers wait. The network works on a thread of its own, so any thread but the
/// window's may call. Certificates are always checked; redirections are not followed, so that no token goes astray.
class HttpExchange
{
public:
    static HttpExchange &instance();

    /// A request that times out is sent once more.
    [[nodiscard]] HttpReply send(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body = {});

private:
    HttpExchange();
    void stop();
    HttpReply sendOnce(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body);

    std::unique_ptr<WorkQueue> queue;
    std::unique_ptr<QNetworkAccessManager> network;
    std::atomic<bool> isStopping = false;
    std::shared_mutex senders;
};
