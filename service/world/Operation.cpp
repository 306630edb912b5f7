#include "service/world/Operation.h"

#include <QJsonDocument>
#include <QRegularExpression>

namespace service {

std::vector<const Operations *> allOperations()
{
    return {&accountOperations,   &friendOperations,   &homeworkOperations, &liveOperations,    &notebookOperations,
            &noticeOperations,    &paperOperations,    &practiceOperations, &profileOperations, &questionOperations,
            &referenceOperations, &tutoringOperations, &uploadOperations,   &walletOperations};
}

QJsonArray Call::page(const QJsonArray &list) const
{
    // The practice history alone writes both with a capital.
    const qsizetype size = std::max(1, request.number("size", request.number("Size", 10)));
    const qsizetype first = std::max(0, request.number("page", number("Page")) - 1) * size;
    QJsonArray part;
    for (qsizetype index = first; index < std::min(first + size, list.size()); ++index)
        part.append(list[index]);
    return part;
}

Response answer(const Operation &operation, const Request &request, World &world)
{
    Call call{request, world, world.store.withToken(request["token"])};
    if (operation.access == Operation::SignedIn && !call.student)
        return json(Result(NotSignedIn, "您还没有登录，请先登录").envelope);
    Response response = json(operation.answer(call).envelope);
    world.store.save();
    // Content names its own pictures and pages without knowing the port that it's served on, and what clients have sent
    // back names the port of another start.
    static const QRegularExpression here(
        R"(\{service\}|http://127\.0\.0\.1:\d+(?=/(pictures|pages|books|recordings|files|documents|lessons)/))");
    response.body = QString::fromUtf8(response.body).replace(here, world.address).toUtf8();
    return response;
}

QJsonArray newestFirst(const QJsonObject &table)
{
    QMap<int, QJsonValue> byId;
    for (auto entry = table.begin(); entry != table.end(); ++entry)
        byId[-entry.key().toInt()] = entry.value();
    QJsonArray list;
    for (const QJsonValue &value : byId)
        list.append(value);
    return list;
}

}
