#include "service/base/Response.h"

#include <QJsonDocument>

namespace service {

Response json(const QJsonObject &body, int status)
{
    return {status, QJsonDocument(body).toJson(QJsonDocument::Compact)};
}

Failure Failure::error(int number, const QString &message)
{
    return answer(QJsonObject{{"err_no", number}, {"err_msg", message}});
}

Failure Failure::status(int status)
{
    return answer(Response{status, "<html><body>The service is having a bad day.</body></html>", "text/html"});
}

Failure Failure::answer(const Response &response) { return {Kind::Answer, response}; }

Failure Failure::answer(const QJsonObject &body) { return answer(json(body)); }

}
