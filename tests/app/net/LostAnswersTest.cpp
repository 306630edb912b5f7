#include "app/net/Confirmation.h"
#include "platform/base/UserDefaults.h"
#include "platform/ui/screens/Hints.h"
#include "tests/app/net/NetTest.h"

using namespace std::chrono_literals;
using service::Failure;

namespace {

constexpr char own[] = "13800000001", fresh[] = "13712345678", newcomer[] = "13712345679",
               email[] = "new@tovani.example";
constexpr char changesNumber[] = "/setting/changemobile/change_mobile";

class LostAnswersTest : public NetTest
{
protected:
    using Call = std::function<void(const Completion &)>;

    LostAnswersTest() { UserDefaults::standard().set("token", service.signIn(own)); }
    ~LostAnswersTest() override { api().timeout = 30s; }

    static QString sendCode(const Call &send) { return ask(send).results("verify_token").toString(); }
    static QString sendCodeTo(const QString &mobile)
    {
        return sendCode([&](const Completion &done) { api().registerWithMobile(mobile, done); });
    }
};

TEST_F(LostAnswersTest, TheServiceIsAskedWhetherAChangeWasMade)
{
    const auto sendEmail = [](const Completion &done) {
        api().t_teacherSendChangeEmailVerifyEmailCodeWithEmail(email, done);
    };
    const auto sendRecovery = [](const Completion &done) { api().verifyforgetWithMobile("13800000002", done); };
    const QString toFresh = sendCodeTo(fresh), toNewcomer = sendCodeTo(newcomer), toOther = sendCode(sendRecovery);
    sendCode(sendEmail);
    const std::pair<const char *, Call> changes[] = {
        {"/student/studentinfo/student_insert",
         [](auto &done) { api().myInfoEditpic("p", "小林", "", "青禾", 0, 330000, 330100, 330106, 0, done); }},
        {"/student/studentinfo/student_insert",
         [](auto &done) { api().editunit_tWithSchool_t("新校", 110000, 110100, 110108, 0, done); }},
        {"/user/myinfo/edit", [](auto &done) { api().editPasswordWithPass("new123", "new123", done); }},
        {"/wallet/mywallet/no1_pay_pass",
         [](auto &done) { api().settingpwdWithmobile(own, "123456", "123456", done); }},
        {"/setting/bindingemail/verifyEmailCode",
         [&](auto &done) { api().t_teacherVerifyEmailCodeWithEmail(email, service.code(email), done); }},
        {changesNumber,
         [&](auto &done) {
             api().t_teacherChangePassWordWithChange_mobile(fresh, service.code(fresh), toFresh, done);
         }},
        {"/login/forget_pass",
         [&](auto &done) {
             api().forgetPassWithToken(toOther, "13800000002", "new123", "new123", service.code("13800000002"), done);
         }},
        {"/user/register/do_register",
         [&](auto &done) {
             api().registerWithMobile(newcomer, service.code(newcomer), "new123", "new123", toNewcomer, done);
         }},
        {"/user/exits/exits_user",
         [](auto &done) { api().userExitsWithToken(UserDefaults::standard().text("token"), done); }},
    };
    for (const auto &[path, change] : changes) {
        SCOPED_TRACE(path);
        service.failOnce(path, Failure::cut());
        EXPECT_FALSE(ask(change).isSuccess());
        EXPECT_EQ(hints::current(), "服务器出问题了，请您稍后再试");
        hints::hide();
        const auto before = service.requests(path).size();
        service.failOnce(path, Failure::hangUp());
        const Reply reply = ask(change);
        EXPECT_TRUE(isConfirmed(reply) && saysSuccess(reply));
        EXPECT_EQ(service.requests(path).size(), before + 1);
        service.failOnce(path, Failure::answer(service::Response{.body = "<b>Warning</b>", .type = "text/html"}));
        EXPECT_TRUE(isConfirmed(ask(change))) << "an answer that nobody can read is lost too";
        EXPECT_EQ(hints::current(), "");
    }
}

TEST_F(LostAnswersTest, WhatStandsAlreadyIsNotToldAsFailed)
{
    constexpr int isOver = 3025, signedAlready = 4513;
    const std::tuple<const char *, Call, int> changes[] = {
        {"/student/personal/delfriends", [](auto &done) { api().stu_DeleteFriendsWithfriend_id("10004", done); }, 0},
        {"/student/personal/update_name", [](auto &done) { api().stu_fixFriendsWithfriend_id("10005", "晴", done); },
         0},
        {"/student/personal/addfriends", [](auto &done) { api().stu_AddFriendsWithName("stu10003", "", done); },
         isOver},
        {"/student/personal/acceptFriendsAct",
         [](auto &done) { api().StuPersonAspectorRefusewithfrom_uid(10007, "stu10007", 1, done); }, isOver},
        {"/user/myinfo/delFriendRequest", [](auto &done) { api().delStuFriendReqWithID("2", done); }, 0},
        {"/question/question/padCancelCollectionQuestion",
         [](auto &done) { api().cancelPadCollectionWithQuesID("19005", done); }, 0},
        {"/question/question/padCollectionQuestion",
         [](auto &done) { api().addPadCollectionWithSujectID(1, "19005", "", "", "", done); }, 0},
        {"/user/sign/insert_sign", [](auto &done) { api().getMySignCompleteBlock(done); }, signedAlready},
    };
    for (const auto &[path, change, number] : changes) {
        SCOPED_TRACE(path);
        service.failOnce(path, Failure::error(7, "不行"));
        EXPECT_EQ(ask(change).err_no(), 7);
        service.failOnce(path, Failure::hangUp());
        for (const char *time : {"lost", "repeated"}) {
            const Reply reply = ask(change);
            EXPECT_TRUE(reply.isSuccess() && reply.err_no() == number) << time << ": " << reply.err_no();
        }
    }
}

TEST_F(LostAnswersTest, AServiceThatFailsIsAskedOnForAMoment)
{
    constexpr char path[] = "/student/personal/addfriends";
    const Call change = [](const Completion &done) { api().stu_AddFriendsWithName("stu10003", "", done); };
    api().timeout = 3s;
    service.fail(path, Failure::status(502));
    EXPECT_EQ(ask(change).failure, Reply::Failure::Unsettled);
    EXPECT_LE(service.requests(path).size(), 4) << "it may be down for long";
    service.mend();
    const Failure busy = Failure::status(502), broken = Failure::hangUp();
    for (const QList<Failure> &answers : {QList{busy, busy}, {broken, broken, busy, busy, busy}}) {
        for (const Failure &answer : answers)
            service.failOnce(path, answer);
        EXPECT_TRUE(ask(change).isSuccess()) << answers.size();
    }
}

TEST_F(LostAnswersTest, NothingIsGoneForWantOfAList)
{
    const auto unfriend = [](const auto &done) { api().stu_DeleteFriendsWithfriend_id("10004", done); };
    for (const char *answer :
         {"[]", R"({"err_no": 0, "results": []})", R"({"err_no": 7, "results": {"detail": []}})"}) {
        service.failOnce("/student/personal/myfriends", Failure::answer(service::Response{200, answer}));
        service.failOnce("/student/personal/delfriends", Failure::error(7, "不行"));
        EXPECT_EQ(ask(unfriend).err_no(), 7) << answer;
    }
}

TEST_F(LostAnswersTest, WhatWasNotMadeYetIsFoundByTheNextTry)
{
    const QString token = sendCodeTo(fresh);
    const Call change = [&](const Completion &done) {
        api().t_teacherChangePassWordWithChange_mobile(fresh, service.code(fresh), token, done);
    };
    service.failOnce(changesNumber, Failure::cut());
    EXPECT_FALSE(isConfirmed(ask(change)));
    EXPECT_TRUE(isConfirmed(ask(change))) << "as the slow service might by itself";
    EXPECT_TRUE(isConfirmed(ask(change))) << "the number is taken, by this student";
}

TEST_F(LostAnswersTest, WhenNobodyCanBeAskedTheNextRefusalIsLookedInto)
{
    const QString token = sendCodeTo(fresh);
    const Call change = [&](const Completion &done) {
        api().t_teacherChangePassWordWithChange_mobile(fresh, service.code(fresh), token, done);
    };
    api().timeout = 300ms;
    service.failOnce(changesNumber, Failure::hangUp());
    service.fail("/user/myinfo/getUserMobile", Failure::cut());
    EXPECT_EQ(ask(change).failure, Reply::Failure::Unsettled);
    service.mend();
    api().timeout = 30s;
    service.failOnce("/student/studentinfo/student_insert", Failure::hangUp());
    EXPECT_TRUE(isConfirmed(ask([](auto done) { api().editunit_tWithSchool_t("新校", 0, 0, 0, 0, done); })));
    EXPECT_TRUE(isConfirmed(ask(change))) << "the number is taken, by this student";
    EXPECT_FALSE(isConfirmed(ask(change))) << "a plain refusal";
}

TEST_F(LostAnswersTest, ALoginThatHasEndedTellsNothingOfTheChange)
{
    constexpr char path[] = "/user/myinfo/edit";
    const Failure ended = Failure::error(Reply::notSignedIn, "请先登录");
    const Call change = [](const Completion &done) { api().editPasswordWithPass("new123", "new123", done); };
    service.failOnce(path, Failure::hangUp());
    service.fail("/setting/changemobile/check_pass", ended);
    EXPECT_EQ(ask(change).failure, Reply::Failure::Unsettled) << "the new password may be what has ended it";
    service.fail(path, ended);
    EXPECT_EQ(ask(change).err_no(), Reply::notSignedIn) << "so that the login can be offered";
    service.mend(); // by a new login
    service.failOnce(path, Failure::error(1000, "新密码不能与旧密码相同"));
    EXPECT_TRUE(isConfirmed(ask(change)));
}

}
