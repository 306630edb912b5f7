#include "app/session/Student.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/Notifications.h"

#include <QDate>

namespace student {
namespace {

QString today() { return QDate::currentDate().toString(Qt::ISODate); }

}

bool isSignedIn() { return settings().contains(keys::token); }

bool isSignIn(const QVariantMap &results)
{
    return std::ranges::none_of(std::initializer_list{keys::token, keys::username, keys::pwd},
                                [&](const char *needed) { return results[needed].toString().isEmpty(); });
}

bool isSame(const QVariantMap &results)
{
    return isSignedIn() && settings().text(keys::uid) == results["uid"].toString();
}

void keepSignIn(const QVariantMap &results)
{
    const bool isNew = !isSignedIn();
    settings().set(keys::picChange, 1);
    settings().set(keys::bLogin, 1);
    for (const char *key : {keys::uid, keys::username, keys::nick, keys::pwd})
        settings().set(key, results[key]);
    if (keepProfile(results) && isNew)
        emit Notifications::instance().studentChanged();
}

bool keepProfile(const QVariantMap &results)
{
    const QString token = results["token"].toString();
    if (token.isEmpty())
        return false;
    const auto orElse = [&](const char *key, const QVariant &otherwise) {
        return results[key].toString().isEmpty() ? otherwise : results[key];
    };
    settings().set(keys::token, token);
    settings().set(keys::school_s, !results.value("school_s", true).isNull());
    settings().set(keys::StuMobile, orElse("mobile", results["email"]));
    keepSignStatus(results["sign_status"]);
    settings().set(keys::email, orElse("email", ""));
    if (const QVariant payPass = results["pay_pass"];
        payPass.typeId() == QMetaType::QString ? payPass != "" : payPass.toBool())
        settings().set(keys::pay_pass, true);
    return true;
}

void keepFlags(bool isSignedIn)
{
    settings().set(keys::bLoginCX, int(isSignedIn));
    settings().set(keys::bLogin, int(isSignedIn));
}

bool hasSignedToday()
{
    return settings().integer(keys::sign_status) != 0 && settings().text(keys::sign_day) == today();
}

void keepSignStatus(const QVariant &status)
{
    settings().set(keys::sign_status, status);
    settings().set(keys::sign_day, today());
}

void forget()
{
    using namespace keys;
    const bool wasSignedIn = isSignedIn();
    for (const char *key : {token,
                            uid,
                            username,
                            pwd,
                            nick,
                            StuMobile,
                            email,
                            pay_pass,
                            school_s,
                            sign_status,
                            sign_day,
                            myInfo,
                            province,
                            city,
                            county,
                            unit_id,
                            school,
                            schoolProvince,
                            schoolCity,
                            schoolCounty,
                            verify_token5,
                            verify_tokenPay,
                            unreadMessagesCount,
                            weiXinZhiFu,
                            own,
                            section,
                            synchronousTest_Info,
                            starTeacher_Info,
                            fiveYearReal_Paper,
                            fiveYearReal_Info,
                            threeYearSimulate_Paper,
                            threeYearSimulate_Info})
        settings().remove(key);
    keepFlags(false);
    if (wasSignedIn)
        emit Notifications::instance().studentChanged();
}

}
