#include "messaging/chat/Registration.h"

#include "messaging/base/TextUtils.h"
#include "messaging/config/CPConfigManager.h"
#include "messaging/config/XDHttpManager.h"

namespace {

CPOutcome validate(const QString &username, const QString &password)
{
    if (username.isEmpty())
        return errors::InvalidUsernameNULL;
    if (cp_isChinese(username))
        return errors::InvalidUsernameChinese;
    if (password.isEmpty())
        return errors::InvalidPasswordNULL;
    if (cp_isChinese(password))
        return errors::InvalidPasswordChinese;
    if (CPConfigManager::shareManager().appkey().isEmpty())
        return errors::ConfigInvalidAppKey;
    return {};
}

}

CPOutcome registerAccount(const QString &username, const QString &password)
{
    const QString name = cp_trimWhiteSpace(username).toLower(), secret = cp_trimWhiteSpace(password);
    if (const CPOutcome error = validate(name, secret))
        return error;
    const RestReply reply =
        XDHttpManager::httpWithApiAfterAppkey({.path = "users",
                                               .method = RestRequest::Method::Post,
                                               .parameters = {{"username", name}, {"password", secret}},
                                               .withToken = false});
    if (!reply.error)
        return {};
    if (reply.error->description == "duplicate_unique_property_exists")
        return errors::DuplicatedAccount;
    return reply.error->description == "illegal_argument" ? errors::InvalidUsername : errors::FailureRegistration;
}
