#include "service/world/Operation.h"

#include <QRegularExpression>

namespace service {
namespace {

bool isPhone(const QString &text)
{
    static const QRegularExpression phone("^1[3-9][0-9]{9}$");
    return phone.match(text).hasMatch();
}

// What's wrong with a new password and its repetition, or nothing.
QString complaint(const QString &password, const QString &again)
{
    static const QRegularExpression rule("^[a-zA-Z0-9]{6,20}$");
    return !rule.match(password).hasMatch() ? "密码应为6~20位字母或数字"
        : password != again                 ? "两次输入的密码不一致"
                                            : "";
}

// What a client stores about the student who signed in. What the student never gave is null.
QJsonObject profile(const Person &student, const QString &token)
{
    QJsonObject profile{{"token", token}};
    for (const char *key : {"uid", "username", "pwd", "nick", "mobile", "email", "school_s"})
        profile[key] = student.text(key).isEmpty() ? QJsonValue::Null : student[key];
    profile["pay_pass"] = student.text("pay_pass").isEmpty() ? "" : "1";
    profile["sign_status"] = student.text("signed_on") == QDate::currentDate().toString(Qt::ISODate) ? "1" : "0";
    return profile;
}

Result signIn(Call &call)
{
    Person *student = call.world.store.withAccount(call["mobile"]);
    if (!student || call["pass"].isEmpty() || !student->hasSecret("pass", call["pass"]))
        return {Refused, "账号或密码错误"};
    // The device that loses its token can neither withdraw its question nor ask for its bill any more.
    Lesson *lesson = call.world.lessons.of(student->uid());
    if (lesson && lesson->isRunning())
        lesson->settle();
    else if (lesson)
        lesson->withdraw();
    return profile(*student, call.world.store.signIn(*student));
}

// The token stays the same: other requests of the starting client still carry it.
Result signInAgain(Call &call) { return profile(*call.student, call["token"]); }

Result signOut(Call &call)
{
    call.student->remove("token");
    return {};
}

// The code itself is only in the mailbox, never in the reply.
Result sendCode(Call &call, const QString &receiver)
{
    return QJsonObject{{"verify_token", call.world.mailbox.send(receiver)}, {"verify", ""}};
}

Result sendCodeToNewPhone(Call &call)
{
    if (!isPhone(call["mobile"]))
        return {Refused, "手机号格式不正确"};
    return call.world.store.withAccount(call["mobile"]) ? Result(Refused, "该手机号已注册")
                                                        : sendCode(call, call["mobile"]);
}

constexpr char EmailTaken[] = "该邮箱已被其他账号绑定";

bool isOfAnother(Call &call, const QString &account)
{
    const Person *owner = call.world.store.withAccount(account);
    return owner && owner != call.student;
}

Result sendCodeToNewEmail(Call &call)
{
    if (!call["email"].contains('@'))
        return {Refused, "邮箱格式不正确"};
    return isOfAnother(call, call["email"]) ? Result(Refused, EmailTaken) : sendCode(call, call["email"]);
}

// To a phone or e-mail address that already belongs to somebody.
Result sendCodeToOwner(Call &call, const QString &receiver)
{
    return call.world.store.withAccount(receiver) ? sendCode(call, receiver) : Result(Refused, "该账号还没有注册");
}

Result signUp(Call &call)
{
    Store &store = call.world.store;
    if (const QString text = complaint(call["pass"], call["pass2"]); !text.isEmpty())
        return {Refused, text};
    if (store.withAccount(call["mobile"]))
        return {Refused, "该手机号已注册"};
    if (!call.world.mailbox.accept(call["mobile"], call["verify"], call["verify_token"]))
        return {Refused, "验证码错误或已失效"};
    int highest = 0;
    for (const Person *person : store.people())
        highest = std::max(highest, person->uid().toInt());
    const QString uid = QString::number(highest + 1);
    Person &student = store.add({{"uid", uid},
                                 {"mobile", call["mobile"]},
                                 {"pass", call["pass"]},
                                 {"username", "stu" + uid},
                                 {"pwd", "im-" + uid},
                                 {"nick", "同学" + call["mobile"].right(4)},
                                 {"class", "新同学"}});
    student.addPoints(50, "新用户注册");
    return {};
}

Result changePassword(Person &student, const QString &password, const QString &again)
{
    if (const QString text = complaint(password, again); !text.isEmpty())
        return {Refused, text};
    student.setSecret("pass", password);
    return {};
}

// A code is used up only by a password that will do. Those that came by e-mail come back without their token.
Result recover(Call &call, const std::optional<QString> &token)
{
    if (const QString text = complaint(call["pass"], call["pass2"]); !text.isEmpty())
        return {Refused, text};
    Person *student = call.world.store.withAccount(call["mobile"]);
    Mailbox &mailbox = call.world.mailbox;
    if (!student
        || !(token ? mailbox.accept(call["mobile"], call["verify"], *token)
                   : mailbox.accept(call["mobile"], call["verify"])))
        return {Refused, "验证码错误或已失效"};
    student->setSecret("pass", call["pass"]);
    return {};
}

Result checkPassword(Call &call)
{
    return call.student->hasSecret("pass", call["pass"]) ? Result() : Result(WrongPassword, "密码错误");
}

Result changePhone(Call &call)
{
    if (call.world.store.withAccount(call["change_mobile"]))
        return {Refused, "该手机号已注册"};
    if (!call.world.mailbox.accept(call["change_mobile"], call["verify"], call["verify_token"]))
        return {Refused, "验证码错误或已失效"};
    call.student->set("mobile", call["change_mobile"]);
    return {};
}

Result bindEmail(Call &call, const QString &email)
{
    if (isOfAnother(call, email))
        return {Refused, EmailTaken};
    if (!call.world.mailbox.accept(email, call["verify"]))
        return {Refused, "验证码错误或已失效"};
    call.student->set("email", email);
    return {};
}

Result contact(Call &call)
{
    const Person &student = *call.student;
    return QJsonObject{{"mobile", student["mobile"]},
                       {"full_name", student.name()},
                       {"email", student.text("email").isEmpty() ? QJsonValue::Null : student["email"]}};
}

}

const Operations accountOperations{
    {"/login/do_login", signIn, Operation::Anybody},
    {"/login/re_login", signInAgain},
    {"/user/exits/exits_user", signOut},
    {"/user/verify/sent_verify", sendCodeToNewPhone, Operation::Anybody},
    {"/user/register/do_register", signUp, Operation::Anybody},
    {"/user/verify/sent_verifyforget", [](Call &call) { return sendCodeToOwner(call, call["mobile"]); },
     Operation::Anybody},
    {"/setting/bindingemail/SendVerifyEmailCode", [](Call &call) { return sendCodeToOwner(call, call["email"]); },
     Operation::Anybody},
    {"/login/forget_pass", [](Call &call) { return recover(call, call["verify_token"]); }, Operation::Anybody},
    {"/login/forget_pass_email", [](Call &call) { return recover(call, std::nullopt); }, Operation::Anybody},
    {"/setting/changemobile/check_pass", checkPassword},
    {"/user/myinfo/edit", [](Call &call) { return changePassword(*call.student, call["pass"], call["pass2"]); }},
    {"/setting/changemobile/change_mobile", changePhone},
    {"/setting/bindingemail/SendVerifyEmailCodeV1", sendCodeToNewEmail},
    {"/setting/bindingemail/verifyEmailCode", [](Call &call) { return bindEmail(call, call["email"]); }},
    {"/setting/changemobile/change_email", [](Call &call) { return bindEmail(call, call["change_email"]); }},
    {"/user/myinfo/getUserMobile", contact},
    {"/user/register/getUserMobileByCode", contact},
};
}
