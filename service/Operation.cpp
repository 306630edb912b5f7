/*
 * Finds the student by the token, turns away operations that need a sign-in when there is none,
 * and otherwise runs the operation, saves and replies.
 */
#include "service/Operation.h"

namespace service {

QJsonArray Call::page(const QJsonArray &list) const
{
    // Page 3 of size 10 begins at index 20. A page below 1 counts as the first, and one past the
    // end comes back empty.
    const int size = std::max(1, request.number("size", 10)), first = std::max(0, number("page") - 1) * size;
    QJsonArray part;
    for (int index = first; index < std::min<qsizetype>(first + size, list.size()); ++index)
        part.append(list[index]);
    return part;
}

Response answer(const Operation &operation, const Request &request, Store &store)
{
    Call call{request, store, store.withToken(request["token"])};
    if (operation.access == Operation::SignedIn && !call.student)
        return json(Result(NotSignedIn, "您还没有登录，请先登录").envelope);
    const Result result = operation.answer(call);
    store.save();
    return json(result.envelope);
}

}
