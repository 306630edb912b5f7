#pragma once

#include "messaging/config/FileTransfer.h"
#include "platform/base/WorkQueue.h"

#include <QNetworkAccessManager>
#include <QNetworkRequest>

#include <atomic>
#include <shared_mutex>

/// What came back; status 0 when nothing did.
struct HttpReply {
    bool isSuccess() const { return status >= 200 && status < 300; }

    int status = 0;
    QByteArray body = {};
    bool timedOut = false;
    /// A change had left without an answer: the service may have made it.
    bool isLost = false;
    /// The file could not be read or written on this side.
    bool fileFailed = false;
};

/// Carries requests out while their callers wait. The network works on a thread of its own, so any thread but the
/// window's may call. Certificates are always checked; redirections are not followed, so that no token goes astray.
class HttpExchange
{
public:
    static HttpExchange &instance();

    /// A cancelled request fails like one without an answer.
    [[nodiscard]] HttpReply send(const QNetworkRequest &request, const QByteArray &method, const QByteArray &body = {},
                                 const std::stop_token &cancel = {});
    /// As the field "file" of a form.
    [[nodiscard]] HttpReply upload(QNetworkRequest request, const FileTransfer &file);
    /// What has come before a break stays, and the next download to the same place goes on from there. A success
    /// leaves the whole file. The body of a refusal is the reply's.
    [[nodiscard]] HttpReply download(const QNetworkRequest &request, const FileTransfer &file);

    /// Ends every request, now and later; for the end of the program.
    void stop();

private:
    /// Begins a request, on the network's thread; null when its file fails.
    using Start = std::function<QNetworkReply *(const QNetworkRequest &)>;

    HttpExchange();
    QNetworkAccessManager *networkForOneFile();
    HttpReply run(QNetworkRequest request, const std::stop_token &cancel, const Start &start);

    std::unique_ptr<WorkQueue> queue;
    std::unique_ptr<QNetworkAccessManager> network;
    std::atomic<bool> isStopping = false;
    std::shared_mutex senders;
};
