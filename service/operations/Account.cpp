#include "service/Operation.h"

#include <QRandomGenerator>

namespace service {
namespace {

/// What a client stores about the student who signed in. What the student never gave is null.
QJsonObject profile(Store &store, Student &student)
{
    QJsonObject profile{{"token", store.signIn(student)}};
    for (const char *key : {"uid", "username", "pwd", "nick", "mobile", "email", "pay_pass", "school_s", "sign_status"})
        profile[key] = student.document.contains(key) ? student[key] : QJsonValue::Null;
    if (student.document.contains("pay_pass"))
        profile["pay_pass"] = "1";
    return profile;
}

Result signIn(Call &call)
{
    Student *student = call.store.withAccount(call["mobile"]);
    if (!student || !student->hasSecret("pass", call["pass"]))
        return {Refused, "账号或密码错误"};
    return profile(call.store, *student);
}

Result signInAgain(Call &call)
{
    return profile(call.store, *call.student);
}

Result signOut(Call &call)
{
    call.student->document.remove("token");
    call.student->isChanged = true;
    return {};
}

}

const Operations accountOperations{
    {"/login/do_login", signIn, Operation::Anybody},
    {"/login/re_login", signInAgain},
    {"/user/exits/exits_user", signOut},
};

}
