#pragma once

#include "service/base/Request.h"
#include "service/base/Response.h"
#include "service/world/World.h"

#include <concepts>
#include <functional>
#include <vector>

namespace service {

/// The refusals that clients act on by number; every other "no" is Refused and told by its text.
enum Refusal {
    Refused = 1000,
    WrongPayPassword = 1019,
    NotSignedIn = 2100,
    RequestIsOver = 3025,
    BalanceTooLow = 3062,
    AlreadySigned = 4513,
    WrongPassword = 4750,
    FirstTutoring = 7000,
    TutoringBalanceTooLow = 8000,
};

/// What an operation answers: its "results", or a refusal.
struct Result {
    Result() : Result(QJsonObject()) {}
    template <std::convertible_to<QJsonValue> Value>
    Result(const Value &results) : envelope{{"err_no", 0}, {"err_msg", "success"}, {"results", results}}
    {
    }
    Result(Refusal number, const QString &message) : envelope{{"err_no", number}, {"err_msg", message}} {}

    QJsonObject envelope;
};

/// One request on its way through an operation, with whoever sent it. Operations that answer anybody may have nobody.
struct Call {
    const Request &request;
    World &world;
    Person *student = nullptr;

    QString operator[](const QString &field) const { return request[field]; }
    int number(const QString &field) const { return request.number(field); }
    /// The part of the list that "page" and "size" ask for.
    QJsonArray page(const QJsonArray &list) const;
};

struct Operation {
    enum Access { SignedIn, Anybody };

    QString path;
    std::function<Result(Call &)> answer;
    Access access = SignedIn;
};

using Operations = std::vector<Operation>;

/// The families, one file each in service/operations.
extern const Operations accountOperations, friendOperations, homeworkOperations, liveOperations, notebookOperations,
    noticeOperations, paperOperations, practiceOperations, profileOperations, questionOperations, referenceOperations,
    tutoringOperations, uploadOperations, walletOperations;
std::vector<const Operations *> allOperations();

/// Finds out who asks, refuses strangers, answers in the envelope and keeps what changed.
Response answer(const Operation &operation, const Request &request, World &world);

/// The values of a table, newest first: with the highest id first.
QJsonArray newestFirst(const QJsonObject &table);

}
