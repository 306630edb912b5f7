#include "app/net/Confirmation.h"
#include "app/net/Question.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Configuration.h"

namespace {

// Whether what is stored is what was sent. The service may tell what is not given as 0, "" or null.
auto holds(const QVariantMap &sent)
{
    return [=](const Reply &reply) {
        const auto given = [](const QVariant &value) { return value.toString() == "0" ? "" : value.toString(); };
        return reply.isAccepted() && std::ranges::all_of(sent.keys(), [&](const QString &key) {
                   return given(reply.results(key)) == given(sent[key]);
               });
    };
}

QVariantMap loginFields(const QString &account, const QString &password)
{
    return {{"mobile", account}, {"pass", password}, {"appstr", configuration::text("appstr")}};
}

// Of who is not signed in, nothing else tells.
Question signsIn(const QString &account, const QString &password)
{
    return {"/login/do_login", loginFields(account, password), isConfirmed};
}

Question isReachedBy(const QString &way, const QString &address)
{
    return {"/user/myinfo/getUserMobile", {}, holds({{way, address}}), true};
}

Question hasEnded(const QString &token)
{
    return {"/student/studentinfo/info_list", {{"token", token}}, [](const Reply &reply) {
                return reply.err_no() == Reply::notSignedIn;
            }};
}

Question paysWith(const QString &password)
{
    return {"/wallet/mywallet/pay_pass_istrue", {{"pay_pass", password}}, isConfirmed};
}

// Only a list that is there tells what is not in it. It is the results, or stands within them.
Question isGone(const QString &path, const QString &key, const QString &value, const QString &within = {})
{
    const auto isYes = [=](const Reply &reply) {
        const QJsonValue results = reply.response["results"], list = within.isEmpty() ? results : results[within];
        return reply.isAccepted() && list.isArray() && std::ranges::none_of(list.toArray(), [&](const QJsonValue &row) {
                   return row[key].toVariant().toString() == value;
               });
    };
    return {.path = path, .isYes = isYes, .isState = true};
}

}

// Signing in, and what protects the account

void XGAsyncRequestManager::loginWithPhoneOrAccount(const QString &account, const QString &password,
                                                    const Completion &done)
{
    post("/login/do_login", loginFields(account, password), done);
}

void XGAsyncRequestManager::reLoginWithToken(const QString &token, const QString &mcode, const Completion &done)
{
    // Who asks tells of a failure: the client goes on asking until it is answered.
    postQuietly("/login/re_login", {{"token", token}, {"mcode", mcode}}, done);
}

void XGAsyncRequestManager::userExitsWithToken(const QString &token, const Completion &done)
{
    change("/user/exits/exits_user", {{"token", token}}, hasEnded(token), done);
}

void XGAsyncRequestManager::registerWithMobile(const QString &mobile, const Completion &done)
{
    postQuietly("/user/verify/sent_verify", {{"mobile", mobile}}, done); // CodeToken tells whom it still concerns
}

void XGAsyncRequestManager::registerWithMobile(const QString &mobile, const QString &verify, const QString &pass,
                                               const QString &passAgain, const QString &verify_token,
                                               const Completion &done)
{
    change("/user/register/do_register",
           {{"mobile", mobile},
            {"verify", verify},
            {"pass", pass},
            {"pass2", passAgain},
            {"verify_token", verify_token},
            {"appstr", configuration::text("appstr")}},
           signsIn(mobile, pass), done);
}

void XGAsyncRequestManager::verifyforgetWithMobile(const QString &mobile, const Completion &done)
{
    postQuietly("/user/verify/sent_verifyforget", {{"mobile", mobile}}, done); // as sent_verify
}

void XGAsyncRequestManager::forgetPassWithToken(const QString &verify_token, const QString &mobile, const QString &pass,
                                                const QString &pass2, const QString &verify, const Completion &done)
{
    change("/login/forget_pass",
           {{"verify_token", verify_token}, {"mobile", mobile}, {"pass", pass}, {"pass2", pass2}, {"verify", verify}},
           signsIn(mobile, pass), done);
}

void XGAsyncRequestManager::t_teacherForgetPassWordSendVerifyEmailCodeWithEmail(const QString &email,
                                                                                const Completion &done)
{
    post("/setting/bindingemail/SendVerifyEmailCode", {{"email", email}}, done);
}

void XGAsyncRequestManager::forgetPassEmailWithmobile(const QString &mobile, const QString &pass, const QString &pass2,
                                                      const QString &verify, const Completion &done)
{
    change("/login/forget_pass_email", {{"mobile", mobile}, {"pass", pass}, {"pass2", pass2}, {"verify", verify}},
           signsIn(mobile, pass), done);
}

void XGAsyncRequestManager::t_teacherCheckPassWordWithPwd(const QString &password, const Completion &done)
{
    post("/setting/changemobile/check_pass", {{"pass", password}}, done);
}

void XGAsyncRequestManager::editPasswordWithPass(const QString &pass, const QString &pass2, const Completion &done)
{
    change("/user/myinfo/edit", {{"pass", pass}, {"pass2", pass2}},
           {"/setting/changemobile/check_pass", {{"pass", pass}}, saysSuccess}, done);
}

void XGAsyncRequestManager::getuserrMobileCompleteBlock(const Completion &done)
{
    get("/user/myinfo/getUserMobile", {}, done);
}

void XGAsyncRequestManager::t_teacherChangePassWordWithChange_mobile(const QString &mobile, const QString &verify,
                                                                     const QString &verify_token,
                                                                     const Completion &done)
{
    change("/setting/changemobile/change_mobile",
           {{"change_mobile", mobile}, {"verify", verify}, {"verify_token", verify_token}},
           isReachedBy("mobile", mobile), done);
}

void XGAsyncRequestManager::t_teacherSendChangeEmailVerifyEmailCodeWithEmail(const QString &email,
                                                                             const Completion &done)
{
    post("/setting/bindingemail/SendVerifyEmailCodeV1", {{"email", email}}, done);
}

void XGAsyncRequestManager::t_teacherVerifyEmailCodeWithEmail(const QString &email, const QString &verify,
                                                              const Completion &done)
{
    change("/setting/bindingemail/verifyEmailCode", {{"email", email}, {"verify", verify}}, isReachedBy("email", email),
           done);
}

void XGAsyncRequestManager::t_teacherChangeWithChange_email(const QString &email, const QString &verify,
                                                            const Completion &done)
{
    change("/setting/changemobile/change_email", {{"change_email", email}, {"verify", verify}},
           isReachedBy("email", email), done);
}

void XGAsyncRequestManager::settingpwdWithmobile(const QString &mobile, const QString &pay_pass,
                                                 const QString &pay_pass2, const Completion &done)
{
    change("/wallet/mywallet/no1_pay_pass", {{"mobile", mobile}, {"pay_pass", pay_pass}, {"pay_pass2", pay_pass2}},
           paysWith(pay_pass), done);
}

void XGAsyncRequestManager::istruepwdWithPay_pass(const QString &pay_pass, const Completion &done)
{
    post("/wallet/mywallet/pay_pass_istrue", {{"pay_pass", pay_pass}}, done);
}

void XGAsyncRequestManager::fixpwdWithmobile(const QString &mobile, const QString &pay_pass, const QString &pay_pass2,
                                             const QString &verify, const QString &verify_token, const Completion &done)
{
    change("/wallet/mywallet/forget_pay_pass",
           {{"mobile", mobile},
            {"pay_pass", pay_pass},
            {"pay_pass2", pay_pass2},
            {"verify", verify},
            {"verify_token", verify_token}},
           paysWith(pay_pass), done);
}

// Profile, feedback and the daily sign-in

void XGAsyncRequestManager::myInfoDetailCompleteBlock(const Completion &done)
{
    post("/student/studentinfo/info_list", {}, done);
}

void XGAsyncRequestManager::askWhetherSignedIn(const Completion &done)
{
    postQuietly("/student/studentinfo/info_list", {}, done);
}

void XGAsyncRequestManager::myInfoEditpic(const QString &pic, const QString &full_name, const QString &address,
                                          const QString &school_t, qint64 sex, qint64 province, qint64 city,
                                          qint64 county, qint64 unit_id, const Completion &done)
{
    editProfile({{"pic", pic},
                 {"full_name", full_name},
                 {"address", address},
                 {"school_t", school_t},
                 {"sex", sex},
                 {"province", province},
                 {"city", city},
                 {"county", county},
                 {"unit_id", unit_id}},
                done);
}

void XGAsyncRequestManager::editunit_tWithSchool_t(const QString &school_t, qint64 province, qint64 city, qint64 county,
                                                   qint64 unit_id, const Completion &done)
{
    editProfile(
        {{"school_t", school_t}, {"province", province}, {"city", city}, {"county", county}, {"unit_id", unit_id}},
        done);
}

void XGAsyncRequestManager::editProfile(const QVariantMap &own, const Completion &done)
{
    change("/student/studentinfo/student_insert", own, {"/student/studentinfo/info_list", {}, holds(own)}, done);
}

void XGAsyncRequestManager::addMymessagesSebdWithContent(const QString &content, const Completion &done)
{
    post("/setting/message/messageSend", {{"content", content}}, done);
}

void XGAsyncRequestManager::getMySignCompleteBlock(const Completion &done)
{
    change("/user/sign/insert_sign", {}, done);
}

// Friends and friend requests

void XGAsyncRequestManager::getStu_FriendAndClassCompleteBlock(const Completion &done)
{
    post("/student/personal/myfriends", {}, done);
}

void XGAsyncRequestManager::stu_searchFriendsWithmark(const QString &mark, const Completion &done)
{
    post("/user/search/search_in", {{"mark", mark}}, done);
}

void XGAsyncRequestManager::stu_AddFriendsWithName(const QString &name, const QString &request_msg,
                                                   const Completion &done)
{
    change("/student/personal/addfriends", {{"name", name}, {"request_msg", request_msg}}, done);
}

void XGAsyncRequestManager::stu_WillFrinedsCompleteBlock(const Completion &done)
{
    post("/student/personal/willfriends", {}, done);
}

void XGAsyncRequestManager::StuPersonAspectorRefusewithfrom_uid(qint64 from_uid, const QString &from_ucode,
                                                                qint64 respond, const Completion &done)
{
    change("/student/personal/acceptFriendsAct",
           {{"from_uid", from_uid}, {"from_ucode", from_ucode}, {"respond", respond}}, done);
}

void XGAsyncRequestManager::delStuFriendReqWithID(const QString &id, const Completion &done)
{
    change("/user/myinfo/delFriendRequest", {{"id", id}}, isGone("/student/personal/willfriends", "record_id", id),
           done);
}

void XGAsyncRequestManager::stu_fixFriendsWithfriend_id(const QString &friend_id, const QString &note_name,
                                                        const Completion &done)
{
    change("/student/personal/update_name", {{"friend_id", friend_id}, {"note_name", note_name}}, done);
}

void XGAsyncRequestManager::stu_DeleteFriendsWithfriend_id(const QString &friend_id, const Completion &done)
{
    change("/student/personal/delfriends", {{"friend_id", friend_id}},
           isGone("/student/personal/myfriends", "friend_id", friend_id, "detail"), done);
}

void XGAsyncRequestManager::offlinefriendwithuser_code(const QString &user_code, const Completion &done)
{
    post("/student/personal/friendinfo", {{"f_user_code", user_code}}, done);
}

void XGAsyncRequestManager::getUserMobileByCodeCompleteBlock(const Completion &done)
{
    post("/user/register/getUserMobileByCode", {}, done);
}

// Notices, help, versions and the home page

void XGAsyncRequestManager::getSystemNotificationListCompleteBlock(const Completion &done)
{
    post("/user/register/teacherSysMsg", {}, done);
}

void XGAsyncRequestManager::getHelpinfoDetailWithID(qint64 id, const Completion &done)
{
    post("/user/helpinfo/get_detail", {{"id", id}}, done);
}

void XGAsyncRequestManager::myVersionCompleteBlock(const Completion &done)
{
    postQuietly("/version_permissions", {}, done); // as re_login
}

void XGAsyncRequestManager::getOTOVersionCompleteBlock(const Completion &done)
{
    post("/version_permissions/getVersion", {}, done);
}

void XGAsyncRequestManager::rollPicWithCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/fragList", {}, done);
}

void XGAsyncRequestManager::debrisfragWithCompleteBlock(const Completion &done)
{
    post("/debris/frag/lists", {}, done);
}
