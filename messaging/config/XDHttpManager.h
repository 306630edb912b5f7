#pragma once

#include "messaging/base/CPError.h"
#include "messaging/config/CPHostModel.h"
#include "messaging/config/FileTransfer.h"

#include <QJsonObject>
#include <QMap>

#include <chrono>
#include <optional>

/// A request of the messaging service's REST interface.
struct RestRequest {
    enum class Method { Get, Put, Delete, Post };
    static constexpr std::chrono::seconds usualTimeout{40};

    QString path;
    Method method = Method::Get;
    /// They go before the client's own.
    QMap<QByteArray, QByteArray> headers = {};
    /// The body: JSON, or a form when the "Content-Type" of the headers asks for one. A GET has none.
    QJsonObject parameters = {};
    /// A negative one is the usual. What times out is sent once more.
    std::chrono::seconds timeout = usualTimeout;
    /// Up to three, made while the server answers that it failed.
    int attempts = 1;
    /// Sends the account's token. A token that the service refuses is replaced, and the request made once more.
    bool withToken = true;
};

/// The decoded answer; a refusal has one too. Status 0: there was no answer.
struct RestReply {
    /// What the request was about: the last of the "entities"; empty when there is none.
    QJsonObject lastEntity() const;

    int status = 0;
    /// Null when it was no JSON.
    QJsonValue body = {};
    std::optional<CPError> error = {};
    /// A change had left without an answer: the service may have made it.
    bool isLost = false;
};

/// The client of the messaging service's REST interface. Its operations wait for the answer, so they belong on a
/// worker; leaving the account ends them.
namespace XDHttpManager {

/// The path follows the application key: "users/bob".
[[nodiscard]] RestReply httpWithApiAfterAppkey(const RestRequest &request);
/// The path follows the address of the server.
[[nodiscard]] RestReply httpWithApiAfterServerAddress(const RestRequest &request);
/// The path is a whole address. The token goes to the service's own host only.
[[nodiscard]] RestReply httpWithFullPath(const RestRequest &request);

/// Like httpWithApiAfterAppkey, for callers that go by the status: that is the code of the error, and an answer that is
/// no JSON is an error too.
[[nodiscard]] RestReply synchronousWithApiAfterAppkey(const RestRequest &request);

/// Files, with one attempt and without parameters; the paths are meant as above. A download has the usual time-out, and
/// goes on from what an earlier one has left at the local path. A cancelled transfer fails like one without an answer.
[[nodiscard]] RestReply uploadWithApiAfterServerAddress(RestRequest request, const FileTransfer &file);
[[nodiscard]] RestReply downloadWithApiAfterServerAddress(const RestRequest &request, const FileTransfer &file);
[[nodiscard]] RestReply downloadWithFullPath(const RestRequest &request, const FileTransfer &file);

/// The headers and the time-out of a request that is not sent yet.
QNetworkRequest requestWithUrl(const QUrl &url, const RestRequest &request, const CPHostModel &host);

/// What the text under "error" in a refusal means.
CPError errorForRequest(const QJsonValue &reply);

QByteArray httpHeaderUserAgent();

}
