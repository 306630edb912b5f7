#include "app/basicdata/BasicData.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/PropertyList.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

#include <QDir>
#include <QJsonArray>

namespace {

using service::Failure;

constexpr char versions[] = "/optimize/optimize/controlInterfaceVersion";
constexpr char subjects[] = "/optimize/optimize/subjectList";
constexpr char chapters[] = "/optimize/optimize/teachTree";

class BasicDataTest : public AppTest
{
protected:
    BasicDataTest()
    {
        QDir(VUDFileHelper::filePath("BasicData")).removeRecursively();
        EXPECT_TRUE(basicdata::loadBase());
    }

    void offer(const QString &interface, const QString &subject, const QString &version)
    {
        const QJsonObject entry{
            {"interface_name", interface}, {"interface_upsubject", subject}, {"interface_version", version}};
        service.fail(versions, Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonArray{entry}}}));
    }

    // Checks, and waits until everything that follows has been answered.
    void check()
    {
        service.forgetRequests();
        basicdata::checkVersion();
        ASSERT_TRUE(waitFor([] { return api().isIdle(); }));
    }

    static QVariant results(const QString &table)
    {
        return propertylist::read(basicdata::pathOf(table)).value_or(QVariant()).toMap()["results"];
    }

    UserDefaults &settings = VUDFileHelper::userDefaults();
};

TEST_F(BasicDataTest, TheClientBringsEveryTable)
{
    const QStringList files = QDir(VUDFileHelper::filePath("BasicData")).entryList(QDir::Files);
    EXPECT_EQ(files.size(), 41);
    for (const QString &file : files)
        EXPECT_FALSE(results(file.chopped(6)).isNull()) << qPrintable(file);
    EXPECT_EQ(settings.text("subjectList"), "1.0");
    EXPECT_EQ(settings.text("96588teachTree"), "1.1");
    EXPECT_EQ(settings.text("96419knowledgeTree"), "1.0");

    check();
    EXPECT_EQ(service.requests().size(), 1);
}

TEST_F(BasicDataTest, ANewVersionIsFetchedWithoutItsNulls)
{
    offer("subjectList", "", "1.2");
    service.fail(subjects,
                 Failure::answer(QJsonObject{
                     {"err_no", 0},
                     {"err_msg", QJsonValue::Null},
                     {"results", QJsonArray{QJsonObject{{"section", "初中"}, {"content", QJsonValue::Null}}}}}));
    check();
    EXPECT_EQ(results("Subject"), (QVariantList{QVariantMap{{"section", "初中"}}}));
    EXPECT_EQ(settings.text("subjectList"), "1.2");
}

TEST_F(BasicDataTest, EveryTableOfTheServiceIsTaken)
{
    for (const char *interface : {"subjectList", "questionTypeList", "otherDataList", "examinationTypeList",
                                  "teachVersion", "96590teachTree", "110876knowledgeTree"}) {
        offer(interface, "初中数学", "2.0");
        check();
        EXPECT_TRUE(waitFor([&] { return settings.text(interface) == "2.0"; })) << interface;
    }
}

TEST_F(BasicDataTest, AFailedFetchKeepsTheTableAndIsRepeated)
{
    const QVariant before = results("Subject");
    offer("subjectList", "", "1.3");
    QList failures{Failure::error(1000, "忙"), Failure::cut(), Failure::status(500)};
    for (const char *answer :
         {R"({"err_no": 0})", R"({"err_no": 0, "results": ""})", R"({"err_no": 0, "results": false})",
          R"({"err_no": 0, "results": []})", R"({"err_no": 0, "results": ["busy"]})",
          R"({"err_no": 0, "results": {"a": 1}})", R"({"err_msg": "busy", "results": [{"a": 1}]})"})
        failures.append(Failure::answer(service::Response{200, answer}));
    for (const Failure &failure : failures) {
        service.fail(subjects, failure);
        check();
        EXPECT_EQ(service.requests(subjects).size(), 1);
        EXPECT_EQ(results("Subject"), before);
    }
    EXPECT_EQ(settings.text("subjectList"), "1.0");
}

TEST_F(BasicDataTest, ATreeOfANewSubjectIsFetched)
{
    service.fail(chapters,
                 Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonArray{QJsonObject{{"id", 1}}}}}));
    offer("77001teachTree", "小学数学", "1.0");
    check();
    EXPECT_EQ(service.requests(chapters)[0]["Subject"], "小学数学");
    EXPECT_EQ(results("章节_小学数学"), (QVariantList{QVariantMap{{"id", 1}}}));
}

TEST_F(BasicDataTest, OtherEntriesTouchNoFileAndNoSetting)
{
    settings.set(keys::token, "secret");
    for (const QString &subject : {QString("../../Library/x"), QString("a/b"), QString(".."), QString(300, 'x')}) {
        offer("77002teachTree", subject, "1.0");
        check();
        EXPECT_EQ(service.requests().size(), 1);
    }
    offer("token", "", "2.0");
    check();
    EXPECT_EQ(settings.text(keys::token), "secret");
    EXPECT_EQ(settings.text("unknownTable.token"), "2.0");
}

}
