#pragma once

#include "app/common/Listener.h"

#include <QJsonValue>
#include <QVariant>

#include <variant>

/// What became of a request: the service's decoded answer, or the reason why there is none. Values of an answer read
/// alike as number and as text, and a missing or null value reads as 0 or "".
class Reply
{
public:
    enum class Failure {
        None = 0,
        Cancelled = -999,
        TimedOut = -1001,
        HostNotFound = -1003,
        CannotConnect = -1004,
        Unsettled = -1005, // a change may have been made; nobody could be asked
        NotConnected = -1009,
        BadResponse = -1011,
        CannotDecode = -1016,
        TooLarge = -1103,
        Other = -1,
    };

    /// The service's answer to a token that it does not know.
    static constexpr int notSignedIn = 2100;

    explicit Reply(const QJsonValue &response) : response(response) {}
    explicit Reply(Failure failure) : failure(failure) {}

    /// Whether the service answered. Its answer may still be a refusal.
    bool isSuccess() const { return failure == Failure::None; }

    /// Whether the service did what it was asked, as far as it says. An answer of nothing at all is a refusal.
    bool isAccepted() const;

    int err_no() const;
    QString err_msg() const { return (*this)["err_msg"].toString(); }

    /// The answer's data: as a whole, one entry of it, or its rows.
    QVariant results() const { return (*this)["results"]; }
    QVariant results(const QString &key) const { return response["results"][key].toVariant(); }
    QVariantList rows() const { return results().toList(); }

    /// An entry beside the data, such as "success_response".
    QVariant operator[](const QString &key) const { return response[key].toVariant(); }

    /// What to tell the student when the request was not accepted.
    QString failureText() const;

    QJsonValue response; // for long answers: making variants takes several times as long as reading the text
    Failure failure = Failure::None;
    bool isLost = false; // the request had left, so the service may have done what it was asked
};

struct ServiceError {
    QString domain;
    int code = 0;
};

/// What an older interface of the service wraps in "response_success_data" or "response_error_data".
std::variant<QVariant, ServiceError> parseJsonResponse(const QVariant &response);

/// Who waits for a reply, and what it does with it:
/// api().getmywalletComoleteBlock({this, [this](const Reply &reply) { show(reply.results("balance")); }});
using Completion = Listener<Reply>;
