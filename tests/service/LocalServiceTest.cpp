#include "tests/service/ServiceTest.h"

#include <QTemporaryDir>

using service::Failure;

namespace {

using LocalServiceTest = ServiceTest;

const Fields signIn{{"mobile", "13800000001"}, {"pass", "tovani123"}};

}

TEST_F(LocalServiceTest, SignsInWithTheRightPasswordOnly)
{
    const Answer right = post("/v1/login/do_login", signIn);
    EXPECT_EQ(right.number(), 0);
    EXPECT_EQ(post("/v1/login/re_login", {{"token", right.results()["token"].toString()}}).number(), 0);

    EXPECT_GT(post("/v1/login/do_login", {{"mobile", "13800000001"}, {"pass", "tovani124"}}).number(), 0);
    EXPECT_EQ(post("/v1/login/re_login", {{"token", "null"}}).number(), 2100);
}

TEST_F(LocalServiceTest, RecordsWhatItWasAsked)
{
    post("/v1/login/do_login", {{"mobile", "林+ 晓\r\n雨"}, {"pass", ""}});

    const auto requests = service.requests("/login/do_login");
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].method, "POST");
    EXPECT_EQ(requests[0].path, "/v1/login/do_login");
    EXPECT_EQ(requests[0].fields, (Fields{{"mobile", "林+ 晓\r\n雨"}, {"pass", ""}}));
}

TEST_F(LocalServiceTest, FailsAsItIsTold)
{
    service.failOnce("/login/do_login", Failure::cut());
    service.failOnce("/login/do_login", Failure::silence());
    service.failOnce("/login/do_login", Failure::status(500));
    service.failOnce("/login/do_login", Failure::slow(100));
    EXPECT_EQ(post("/v1/login/do_login", signIn).error, QNetworkReply::RemoteHostClosedError);
    patience = 2000;
    EXPECT_EQ(post("/v1/login/do_login", signIn).error, QNetworkReply::OperationCanceledError);
    patience = 30'000;
    EXPECT_EQ(post("/v1/login/do_login", signIn).status, 500);
    EXPECT_EQ(post("/v1/login/do_login", signIn).number(), 0);

    service.fail("/login/do_login", Failure::error(2100, "请重新登录"));
    EXPECT_EQ(post("/v1/login/do_login", signIn).number(), 2100);
    EXPECT_EQ(post("/v1/login/do_login", signIn).number(), 2100);
    service.mend();
    EXPECT_EQ(post("/v1/login/do_login", signIn).number(), 0);
}

TEST_F(LocalServiceTest, KeepsItsStudentsInTheStateFolder)
{
    const QTemporaryDir folder;
    const QString token = LocalService(0, folder.path()).signIn("13800000001");
    EXPECT_EQ(post(LocalService(0, folder.path()), "/v1/login/re_login", {{"token", token}}).number(), 0);
}

TEST_F(LocalServiceTest, FindsItsPicturesAgainOnAnotherPort)
{
    const QTemporaryDir folder;
    const QString portrait = "/files/me.png", elsewhere = "http://example.com:8090/files/me.png";
    {
        LocalService service(0, folder.path());
        token = service.signIn("13800000001");
        const Fields profile{{"pic", service.address() + portrait}, {"address", elsewhere}};
        ASSERT_EQ(post(service, "/v1/student/studentinfo/student_insert", profile).number(), 0);
    }
    const LocalService service(0, folder.path());
    const QJsonValue profile = post(service, "/v1/student/studentinfo/info_list", {}).results();
    EXPECT_EQ(profile["pic"], service.address() + portrait);
    EXPECT_EQ(profile["address"], elsewhere);
}

TEST_F(LocalServiceTest, DatesNoHomeworkAfterItsAnswers)
{
    const QTemporaryDir folder;
    {
        LocalService service(0, folder.path());
        token = service.signIn("13800000001");
        const Fields draft{{"homework_id", "602"}, {"homework_status", "2"}, {"questions", "[]"}};
        ASSERT_EQ(post(service, "/v1/optimize/optimize/homeworkSave", draft).number(), 0);
    }
    // As if years had passed since.
    QFile state(folder.filePath("person-10001.json"));
    ASSERT_TRUE(state.open(QFile::ReadWrite));
    const QByteArray aged =
        state.readAll().replace(QDate::currentDate().addDays(-1).toString(Qt::ISODate).toUtf8(), "2020-01-02");
    ASSERT_TRUE(state.resize(0) && state.seek(0) && state.write(aged) > 0);
    state.close();
    const Answer list = post(LocalService(0, folder.path()), "/v1/homework/manage_homepage/getStudentHomeworkList",
                             {{"size", "50"}, {"page", "1"}});
    EXPECT_TRUE(list.body.contains("2020-01-02 17:10"));
}
