#include "classroom/ui/launch/BKBroadcastInitHelper.h"
#include "platform/base/UserDefaults.h"
#include "service/LocalService.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

namespace {

class InitHelper : public testing::Test
{
protected:
    InitHelper()
    {
        service.serve("/training/site/accessInfo", [this](const service::Request &) {
            return service::Response{200, room};
        });
        for (const char *page : {"/training/site/loginInfo", "/training/site/loginInfoEnhanced"}) {
            service.serve(page, [this](const service::Request &request) {
                return service::Response{200, logins.value(request.number("role"))};
            });
        }
    }

    // The launch text, the user id of a client API, or the codes of failure.
    std::string fetch()
    {
        BKBroadcastInitHelper helper(info);
        QString told;
        QObject::connect(&helper, &BKBroadcastInitHelper::didReceiveResult, [&](const QString &text) { told = text; });
        QObject::connect(&helper, &BKBroadcastInitHelper::didReceiveDic,
                         [&](const QVariantMap &values) { told = "api " + values["userId"].toString(); });
        QObject::connect(&helper, &BKBroadcastInitHelper::didFailwithError,
                         [&](BKConnectResult code) { told += ' ' + QString::number(int(code)); });
        helper.fetchBroadcastInitParamWithRoomNumber("8801");
        EXPECT_TRUE(waitFor([&] { return !told.isEmpty(); }));
        return told.toStdString();
    }

    static QByteArray result(int number) { return "{\"result\":" + QByteArray::number(number) + '}'; }

    QByteArray room = R"({"result":1,"webcastId":"w1"})";
    QMap<int, QByteArray> logins;
    LocalService service;
    BKConnectInfo info{
        .domain = QUrl(service.address()).authority(), .serviceType = BKConnectInfo::Training, .oldVersion = true};
};

}

TEST_F(InitHelper, TheBestRoleThatLogsInMakesTheLaunchText)
{
    info.loginPassword = "a&role=3 +";
    logins = {
        {3, result(4)}, {4, result(1)}, {7, R"({"result":"1","servicetype":"1","ablServer":"alb:80","webcastId":"w1",
        "userId":9007199254740993,"siteId":5,"nickName":"小雨\u000aUserRole=3","webUrl":"C:\\new","isNeedVisitALB":"true",
        "mainIDC":{"id":2,"code":"bj"},"array":[{"pingUrl":"p1","code":"bj","description":"北
京"},{"supported":1}]})"}};
    EXPECT_EQ(fetch(),
              "ServiceType=1\nALBAddress=alb:80\nALBAddress2=\nIPBelong=0\nConfID=w1\nGlobalUserID=9007199254740993\n"
              "OwnerSiteID=5\nUserName=小雨UserRole=3\nUserRole=8\nUserPri=0\nwebApiUrl=C:\\new\nneedPing=1\nidcId=2\n"
              "IDCId_Top=bj\nUserInfo=userInfo\neventUrl=C:\\new\nInvisibleUser=\nIsBranding=\nDiagnoseUploadUrl=\n"
              "ClassType=\n[IDC]\ncount=2\nurl1=p1\nid1=bj\ntype1=3\nname1=北京\nurl2=(null)\nid2=(null)\ntype2="
              "1\nname2=(null)\n");
    EXPECT_EQ(UserDefaults::standard().text("userRole"), "8");
    const auto sent = service.requests("/training/site/loginInfo");
    ASSERT_EQ(sent.size(), 3);
    EXPECT_THAT(sent[0].body.toStdString(),
                testing::StartsWith("login=&password=a%26role%3D3%20%2B&watchword=&webcastId=w1&nickName=&role="));
}

TEST_F(InitHelper, RefusalsAreToldByTheirWeight)
{
    for (const auto &[a, b, c, code] : {std::tuple{2, 5, 3, " 4"},
                                        {3, 2, 4, " 6"},
                                        {4, 10, 3, " 3"},
                                        {4, 4, 4, " 5"},
                                        {4, 4, 10, " 15"},
                                        {4, 4, 7, " 8"}}) {
        logins = {{3, result(a)}, {7, result(b)}, {4, result(c)}};
        EXPECT_EQ(fetch(), code);
    }
    logins = {{3, result(5)}, {7, result(5)}, {4, result(5)}};
    service.failOnce("/training/site/loginInfo", service::Failure::cut());
    EXPECT_EQ(fetch(), " 1");

    info.nickCheckFlag = true;
    for (const auto &[reply, codes] : {std::pair{R"({"result":0})", " 2"},
                                       {"{}", " 8"},
                                       {"<html>", " 8"},
                                       {R"({"result":1})", " 10"},
                                       {R"({"result":1,"login":1,"watchword":1})", " 12 9"},
                                       {R"({"result":1,"liveEnable":1})", " 13"}}) {
        room = reply;
        EXPECT_EQ(fetch(), codes) << reply;
    }
}

TEST_F(InitHelper, OneRoleIsAskedAloneAndAnOwnIdMustBeLargeEnough)
{
    logins = {{7, R"({"result":1,"userId":"42","clientApi":"http://api"})"}};
    info.joinPermission = BKConnectInfo::AttendeeOnly;
    info.oldVersion = false;
    info.thirdToken = "t";
    info.customUserID = 1'000'000'000;
    EXPECT_EQ(fetch(), "api 42");
    ASSERT_EQ(service.requests("/training/site/loginInfoEnhanced").size(), 1);
    EXPECT_EQ(service.requests().last()["k"], "t");
    info.customUserID = 1'000'000'001;
    EXPECT_EQ(fetch(), "api 1000000001");
}
