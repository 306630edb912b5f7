#include "service/world/Operation.h"
#include "tests/service/ServiceTest.h"
#include "tests/support/waitFor.h"

#include <QWebSocket>

namespace {

struct OperationsTest : ServiceTest {
    OperationsTest() { token = service.signIn("13800000001"); }

    QJsonObject row(const QString &homework)
    {
        const QJsonArray list = post("/v1/homework/manage_homepage/getStudentHomeworkList", {{"size", "50"}})
                                    .json()["success_response"]
                                    .toArray();
        for (const auto &row : list)
            if (row.toObject()["id"] == homework)
                return row.toObject();
        return {};
    }
};

}

TEST_F(OperationsTest, AnswerInTheEnvelopeAndRefuseStrangers)
{
    for (const service::Operations *family : service::allOperations())
        for (const service::Operation &operation : *family) {
            const Answer stranger = post("/v1" + operation.path, {{"token", "null"}});
            EXPECT_EQ(stranger.number() == 2100, operation.access == service::Operation::SignedIn)
                << operation.path.toStdString();
            const Answer student = post("/v1" + operation.path);
            EXPECT_GE(student.number(), 0) << operation.path.toStdString();
            EXPECT_FALSE(student.json()["err_msg"].toString().isEmpty()) << operation.path.toStdString();
            if (operation.path == "/user/exits/exits_user")
                token = service.signIn("13800000001");
        }
}

TEST_F(OperationsTest, RefuseWhatTheyDoNotKnow)
{
    const std::pair<const char *, const char *> cases[] = {
        {"/optimize/optimize/homeworkDetail", "homework_id"},
        {"/optimize/optimize/homeworkSave", "homework_id"},
        {"/optimize/optimize/getHistoryDetail", "id"},
        {"/optimize/optimize/teachTree", "Subject"},
        {"/paper/paper/getPapersDetailNew", "id"},
        {"/paper/paper/getWkUrlv2", "id"},
        {"/paper/paper/paperDownload", "id"},
        {"/question/question/padCollectionQuestion", "quesID"},
        {"/question/question/padCancelErQuestion", "quesID"},
        {"/setting/changemobile/check_pass", "pass"},
        {"/student/personal/addfriends", "name"},
        {"/student/personal/delfriends", "friend_id"},
        {"/student/personal/update_name", "friend_id"},
        {"/tutoring/billing/tutorBriskoBilling", "room_id"},
        {"/tutoringrpk/tutoring/stopFindTeacher", "question_id"},
        {"/user/answer/adopt", "ask_id"},
        {"/user/area/getSchoolNameList", "region_id"},
        {"/user/ask/get_detail", "id"},
        {"/user/ask/remove", "id"},
        {"/user/helpinfo/get_detail", "id"},
        {"/user/myinfo/delFriendRequest", "id"},
        {"/user/myinfo/pushIsRead", "id"},
        {"/user/orders/add", "product_id"},
        {"/wallet/mywallet/pay_pass_istrue", "pay_pass"},
        {"/weike/weike/comInDirectRoom", "id"},
    };
    for (const auto &[path, field] : cases)
        EXPECT_GT(post(QString("/v1") + path, {{field, "987654"}}).number(), 0) << path;
}

TEST_F(OperationsTest, RecoveryKeepsItsCodeUntilThePasswordWillDo)
{
    const QString phone = "13800000001";
    const Answer sent = post("/v1/user/verify/sent_verifyforget", {{"mobile", phone}});
    Fields fields{{"mobile", phone}, {"pass", "abc123"}, {"pass2", "abc124"}, {"verify", service.code(phone)}};
    fields["verify_token"] = sent.results()["verify_token"].toString();
    EXPECT_GT(post("/v1/login/forget_pass", fields).number(), 0);
    fields["pass2"] = "abc123";
    EXPECT_EQ(post("/v1/login/forget_pass", fields).number(), 0);
    EXPECT_GT(post("/v1/login/forget_pass", fields).number(), 0) << "a code is good once";
    EXPECT_EQ(post("/v1/login/do_login", {{"mobile", phone}, {"pass", "abc123"}}).number(), 0);
}

TEST_F(OperationsTest, RegistrationNeedsTheCodeThatWasSent)
{
    const QString phone = "13712345678";
    Fields fields{{"mobile", phone}, {"pass", "abc123"}, {"pass2", "abc123"}, {"verify", "000000"}};
    fields["verify_token"] =
        post("/v1/user/verify/sent_verify", {{"mobile", phone}}).results()["verify_token"].toString();
    EXPECT_GT(post("/v1/user/register/do_register", fields).number(), 0);
    fields["verify"] = service.code(phone);
    EXPECT_EQ(post("/v1/user/register/do_register", fields).number(), 0);
    EXPECT_EQ(post("/v1/login/do_login", {{"mobile", phone}, {"pass", "abc123"}}).number(), 0);
    EXPECT_GT(post("/v1/user/register/do_register", fields).number(), 0) << "the number is taken now";
}

TEST_F(OperationsTest, AccountsAreListedAsTheirStudentsHaveLeftThem)
{
    const QString phone = "13712345678";
    Fields fields{{"change_mobile", phone}};
    fields["verify_token"] =
        post("/v1/user/verify/sent_verify", {{"mobile", phone}}).results()["verify_token"].toString();
    fields["verify"] = service.code(phone);
    ASSERT_EQ(post("/v1/setting/changemobile/change_mobile", fields).number(), 0);
    const auto isListed = [&](const QString &password) {
        const QJsonValue onPage = send(service.desk() + "state").json()["people"][0];
        const QJsonValue onConsole = service.accounts()[0];
        return onPage["account"] == phone && onPage["password"] == password && onConsole["mobile"] == phone
            && onConsole["pass"] == password;
    };
    EXPECT_TRUE(isListed("tovani123"));
    ASSERT_EQ(post("/v1/user/myinfo/edit", {{"pass", "abc123"}, {"pass2", "abc123"}}).number(), 0);
    EXPECT_TRUE(isListed("(their own)"));
}

TEST_F(OperationsTest, ASchoolBringsHomeworkThatNobodyHasBegun)
{
    token = service.signIn("13800000003");
    EXPECT_TRUE(row("606").isEmpty());
    EXPECT_EQ(post("/v1/student/studentinfo/student_insert", {{"school_t", "海淀竹园中学"}}).number(), 0);
    EXPECT_EQ(row("606")["submit_status"], "未提交");
}

TEST_F(OperationsTest, AFriendHasAFullNameEvenBeforeGivingIt)
{
    EXPECT_EQ(post("/v1/user/search/search_in", {{"mark", "13800000003"}}).results()[0]["full_name"], "同学0003");
    const QJsonArray friends = post("/v1/student/personal/myfriends").results()["detail"].toArray();
    ASSERT_FALSE(friends.isEmpty());
    for (const QJsonValue &card : friends)
        EXPECT_FALSE(card["full_name"].toString().isEmpty());
}

TEST_F(OperationsTest, HomeworkGoesFromOpenOverDraftToHandedIn)
{
    const Fields homework{
        {"homework_id", "602"}, {"subject_id", "189"}, {"questions", R"([{"question_id": "18901", "answer": "B"}])"}};
    const auto save = [&](const QString &status) {
        Fields fields = homework;
        fields["homework_status"] = status;
        return post("/v1/optimize/optimize/homeworkSave", fields);
    };
    EXPECT_EQ(row("602")["submit_status"], "未提交");
    EXPECT_EQ(save("2").results(), 1);
    EXPECT_EQ(row("602")["submit_status"], "暂存");
    const Answer draft =
        post("/v1/optimize/optimize/homeworkDetail", {{"homework_id", "602"}, {"homework_status", "2"}});
    EXPECT_EQ(draft.results()["content"][0]["myAnswer"], "B");
    EXPECT_EQ(save("1").results(), 1);
    EXPECT_EQ(row("602")["correct_status"], "批改中");
    EXPECT_GT(save("1").number(), 0) << "a homework is handed in once";
}

TEST_F(OperationsTest, CorrectionCarriesTheTeachersMarks)
{
    const QJsonValue correction =
        post("/v1/optimize/optimize/homeworkDetail", {{"homework_id", "606"}, {"homework_status", "3"}}).results();
    const QJsonArray content = correction["content"].toArray();
    ASSERT_EQ(content.size(), 4);
    EXPECT_EQ(content[0]["ch_score"], "10") << "a right choice";
    EXPECT_EQ(content[1]["ch_score"], "8") << "the teacher's own mark";
    EXPECT_EQ(content[2]["ch_score"], "0") << "a wrong blank";
    EXPECT_EQ(content[3]["subArray"].toArray().size(), 3);
    EXPECT_EQ(correction["score"], "45");
    EXPECT_EQ(correction["zf"], "60");
}

TEST_F(OperationsTest, WalletRefusesWhatTheBalanceCannotPay)
{
    EXPECT_EQ(post("/v1/user/orders/add", {{"type", "1"}, {"product_id", "5"}}).number(), 0);
    EXPECT_EQ(post("/v1/wallet/mywallet/index").results()["balance"], "80.50");
    token = service.signIn("13800000002");
    EXPECT_EQ(post("/v1/user/orders/add", {{"type", "1"}, {"product_id", "5"}}).number(), 3062);

    const QString notify =
        post("/v1/user/orders/recharge", {{"type", "2"}, {"price", "50"}}).results()["notify_url"].toString();
    EXPECT_EQ(post("/v1/wallet/mywallet/index").results()["balance"], "5.00") << "not paid yet";
    EXPECT_EQ(send(notify).number(), 0);
    EXPECT_EQ(send(notify).number(), 0) << "a report that comes twice hears the same";
    EXPECT_EQ(post("/v1/wallet/mywallet/index").results()["balance"], "55.00") << "and counts once";
}

TEST_F(OperationsTest, LessonIsPaidForOnce)
{
    const auto order = [this](const char *type) {
        return post("/v1/user/orders/add", {{"type", type}, {"product_id", "7"}});
    };
    const QString leftOpen = order("2").results()["notify_url"].toString();
    EXPECT_EQ(order("1").number(), 0);
    EXPECT_GT(order("1").number(), 0);
    EXPECT_GT(order("3").number(), 0);
    EXPECT_GT(send(leftOpen).number(), 0);
    EXPECT_EQ(post("/v1/wallet/mywallet/index").results()["balance"], "81.60");
}

TEST_F(OperationsTest, TopUpTakesDecimalAmountsOnly)
{
    const auto topUp = [this](const char *price) {
        return post("/v1/user/orders/recharge", {{"type", "2"}, {"price", price}});
    };
    for (const char *price : {"4.99", "99999.01", "5.001", "1e2", "5abc", "-5", "nan", ""})
        EXPECT_GT(topUp(price).number(), 0) << price;
    for (const char *price : {"5.1", "5.2", "99999"})
        EXPECT_EQ(send(topUp(price).results()["notify_url"].toString()).number(), 0) << price;
    EXPECT_EQ(post("/v1/wallet/mywallet/index").results()["balance"], "100095.80");
}

TEST_F(OperationsTest, FriendshipTakesBothSides)
{
    EXPECT_EQ(post("/v1/student/personal/addfriends", {{"name", "stu10008"}, {"request_msg", "你好"}}).number(), 0);
    EXPECT_EQ(post("/v1/student/personal/addfriends", {{"name", "stu10008"}}).number(), 3025) << "asked already";
    token = service.signIn("13800000008");
    EXPECT_EQ(post("/v1/student/personal/willfriends").results()[0]["request_msg"], "你好");
    EXPECT_EQ(post("/v1/student/personal/acceptFriendsAct", {{"from_uid", "10001"}, {"respond", "1"}}).number(), 0);
    EXPECT_EQ(post("/v1/student/personal/acceptFriendsAct", {{"from_uid", "10001"}, {"respond", "1"}}).number(), 3025);
    EXPECT_EQ(post("/v1/student/personal/myfriends").results()["detail"].toArray().size(), 2);
}

TEST_F(OperationsTest, UploadsComeBackFromTheirAddress)
{
    auto *body = new QHttpMultiPart(QHttpMultiPart::FormDataType);
    body->append(part("form-data; name=\"token\"", token.toUtf8()));
    body->append(part("form-data; name=\"filename\"; filename=\"question\"", "\x89PNG\r\n\x1a\n--\r\n\r\n"));
    const Answer upload = send(service.address() + "/upload", body);
    EXPECT_EQ(upload.json()["err_msg"], "success");
    EXPECT_EQ(send(upload.results()["url"].toString()).body, "\x89PNG\r\n\x1a\n--\r\n\r\n");
    EXPECT_EQ(send(service.address() + "/files/..%2Fshared.json").status, 404);
}

TEST_F(OperationsTest, EveryPictureAndPageOfTheContentIsThere)
{
    QByteArray replies = post("/v1/optimize/optimize/fragList").body + post("/v1/paper/paper/famousbookList").body
        + post("/v1/student/personal/myfriends").body + post("/v1/user/myinfo/getJpushList").body;
    for (const char *state : {"1", "2", "3"})
        replies += post("/v1/weike/weike/getDirectRoomList", {{"type", state}}).body;
    for (const char *homework : {"601", "602", "603", "604", "605", "606", "651", "652"})
        replies +=
            post("/v1/optimize/optimize/homeworkDetail", {{"homework_id", homework}, {"homework_status", "1"}}).body
            + post("/v1/optimize/optimize/homeworkDetail", {{"homework_id", homework}, {"homework_status", "3"}}).body;
    static const QRegularExpression address("http://127[^\"\\\\]*/(pictures|pages|books|lessons)/[^\"\\\\]*");
    QSet<QString> addresses;
    for (const auto &match : address.globalMatch(QString::fromUtf8(replies)))
        addresses.insert(match.captured());
    EXPECT_GT(addresses.size(), 20);
    for (const QString &address : addresses)
        EXPECT_EQ(send(address).status, 200) << address.toStdString();
}

TEST_F(OperationsTest, TutoringChannelAcknowledgesTheLoginAndDeliversMessages)
{
    QWebSocket client;
    QStringList packets;
    QObject::connect(&client, &QWebSocket::textMessageReceived, [&](const QString &packet) { packets.append(packet); });
    client.open(service.address().replace("http", "ws") + "/socket.io/?EIO=3&transport=websocket");
    EXPECT_TRUE(waitFor([&] { return packets.size() == 2; }));
    client.sendTextMessage(R"(42["login","10001"])");
    client.sendTextMessage("2");
    EXPECT_TRUE(waitFor([&] { return packets.size() == 4; }));
    service.tutor("10001", {{"type", "13"}, {"time", 60}});
    service.tutor("10002", {{"type", "13"}, {"time", 60}});
    EXPECT_TRUE(waitFor([&] { return packets.size() == 5; }));
    EXPECT_TRUE(packets[0].startsWith("0{"));
    EXPECT_EQ(packets.sliced(1),
              (QStringList{"40", R"(42["new_msg",{"login_uid":"10001","type":"20"}])", "3",
                           R"(42["new_msg",{"time":60,"type":"13"}])"}));
}

TEST_F(OperationsTest, PushesReachClientsAndTheList)
{
    QWebSocket client;
    QSignalSpy received(&client, &QWebSocket::textMessageReceived);
    client.open(service.address().replace("http", "ws") + "/push");
    EXPECT_TRUE(waitFor([&] { return service.push("新的作业来啦", "http://127.0.0.1/") == 1; }));
    EXPECT_TRUE(received.wait());
    const QJsonObject payload = QJsonDocument::fromJson(received[0][0].toByteArray()).object();
    EXPECT_EQ(payload["aps"]["alert"], "新的作业来啦");

    const auto list = [&] { return post("/v1/user/myinfo/getJpushList", {{"device_token", "A"}}).results(); };
    const int unread = list()["pager"][0]["notRead"].toInt();
    EXPECT_EQ(list()["results"][0]["push_content"], "新的作业来啦");
    post("/v1/user/myinfo/pushIsRead",
         {{"device_token", "A"}, {"id", QString::number(payload["id"].toInt())}, {"is_read", "1"}});
    EXPECT_EQ(list()["pager"][0]["notRead"], unread - 1);
}
