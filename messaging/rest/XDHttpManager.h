#pragma once

#include "messaging/core/CPError.h"

#include <QJsonObject>

#include <chrono>
#include <optional>

/// A request of the messaging service's REST interface.
struct RestRequest {
    enum class Method { Get, Put, Delete, Post };

    QString path;
    Method method = Method::Get;
    /// The body, in JSON; a GET has none.
    QJsonObject parameters = {};
    std::chrono::seconds timeout{40};
    /// Up to three, made while the server answers that it failed.
    int attempts = 1;
    /// Sends the account's token. A token that the service refuses is replaced, and the request made once more.
    bool withToken = true;
};

/// The decoded answer; a refusal has one too. Status 0: there was no answer.
struct RestReply {
    int status = 0;
    QJsonObject body;
    std::optional<CPError> error;
};

/// The client of the messaging service's REST interface. Its operations wait for the answer: they belong on a worker.
namespace XDHttpManager {

/// The path follows the application key: "users/bob".
[[nodiscard]] RestReply httpWithApiAfterAppkey(const RestRequest &request);
/// The path follows the address of the server.
[[nodiscard]] RestReply httpWithApiAfterServerAddress(const RestRequest &request);
/// The path is a whole address. The token goes to the service's own host only.
[[nodiscard]] RestReply httpWithFullPath(const RestRequest &request);

/// What the text under "error" in a refusal means.
CPError errorForRequest(const QJsonObject &reply);

QByteArray httpHeaderUserAgent();

}
