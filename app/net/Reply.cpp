#include "app/net/Reply.h"

#include <QJsonObject>

bool Reply::isAccepted() const { return isSuccess() && err_no() == 0 && response != QJsonObject(); }

int Reply::err_no() const
{
    const QVariant number = (*this)["err_no"];
    if (number.isNull())
        return 0;
    bool isNumber = false;
    const int value = number.toInt(&isNumber);
    return isNumber ? value : int(Failure::Other);
}

QString Reply::failureText() const
{
    switch (failure) {
    case Failure::BadResponse: return "服务器响应异常，服务器地址配置可能有误，请检查";
    case Failure::NotConnected: return "没有连接到网络，请检查你的网络设置";
    case Failure::CannotConnect: return "不能连接到服务器，请检查你的网络设置";
    case Failure::HostNotFound: return "找不到指定服务器，请检查服务器地址配置";
    case Failure::Unsettled: return "没有收到答复，刚才的操作可能已经生效，请稍后查看";
    case Failure::TimedOut: return "请求超时，可能网络不畅或服务器无响应";
    default: return err_msg().isEmpty() ? "服务器出问题了，请您稍后再试" : err_msg();
    }
}

std::variant<QVariant, ServiceError> parseJsonResponse(const QVariant &response)
{
    if (response.typeId() == QMetaType::QVariantList)
        return response;
    const QVariantMap reply = response.toMap();
    if (reply.isEmpty())
        return ServiceError{"无效数据", 0};
    if (!reply.contains("response_error_data"))
        return reply.value("response_success_data", reply);

    const QVariant error = reply["response_error_data"];
    const QVariantMap first = (error.typeId() == QMetaType::QVariantList ? error.toList().value(0) : error).toMap();
    if (first.isEmpty())
        return ServiceError{"服务器异常", -1};
    return ServiceError{first["message"].toString(), first["code"].toInt()};
}
