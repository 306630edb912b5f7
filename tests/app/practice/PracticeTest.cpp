#include "app/basicdata/ScreenSubjectAndGradeView.h"
#include "app/session/Destinations.h"
#include "app/session/ServiceManager.h"
#include "platform/base/PropertyList.h"
#include "platform/base/Texts.h"
#include "tests/app/account/StudentTest.h"

#include <QSignalSpy>

namespace {

struct PracticeTest : StudentTest {
    PracticeTest() { start(); }

    QVariantMap stored(const char *key, const char *section) const
    {
        return settings.value(key).toMap()[section].toMap();
    }
    static bool isMarked(const QString &choice) { return static_cast<Button *>(findText(choice))->isChecked(); }

    ScreenSubjectAndGradeView *askForSubject(const QString &previous)
    {
        auto *chooser = new ScreenSubjectAndGradeView(previous);
        chooser->showInView(stack().top());
        return chooser;
    }
};

TEST_F(PracticeTest, SynchronousTestsRememberAVersionForEachSubject)
{
    open(destinations::practice());
    EXPECT_EQ(settings.text("section"), "初中");
    look("practice-menu");
    touch({"同步测验", "初中语文", "数学", "人教版"});
    EXPECT_TRUE(isMarked("人教版"));
    look("practice-versions");
    touch({"北师大版", "初中数学", "语文"});
    EXPECT_EQ(stored("synchronousTest_Info", "middle"), (QVariantMap{{"语文", "人教版"}, {"数学", "北师大版"}}));
    touch({"初中语文", "数学", "北师大版", "人教版", "七年级上册", "有理数"});
    look("practice-tree");
    touch({"七年级上册"});
    EXPECT_FALSE(findText("有理数"));
}

TEST_F(PracticeTest, FamousSchoolPapersChooseSubjectAndVersionAtOnce)
{
    open(destinations::practice());
    touch({"名校组卷", "初中语文", "苏教版", "物理"});
    EXPECT_TRUE(isMarked("人教版")) << "another subject starts with its first version";
    touch({"苏科版"});
    look("practice-subject-and-version");
    touch({"确定"});
    EXPECT_EQ(stored("starTeacher_Info", "middle"),
              (QVariantMap{{"subject", "物理"}, {"subjectID", "192"}, {"version", "苏科版"}}));
    goBack();
    touch({"名校组卷", "苏科版"});
    EXPECT_TRUE(isMarked("苏科版"));
}

TEST_F(PracticeTest, ALongChoiceOfVersionsKeepsItsButtonInALowWindow)
{
    QVariantList versions;
    for (int version = 1; version <= 30; ++version)
        versions.append(QVariantMap{{"id", version}, {"displayName", QString("第%1版").arg(version)}});
    const QVariantMap subject{{"subject", "初中语文"}, {"ID", 189}, {"jcName", versions}};
    const QVariantMap section{{"section", "初中"}, {"content", QVariantList{subject}}};
    ASSERT_TRUE(
        propertylist::write(basicdata::pathOf("TeachVersion"), QVariantMap{{"results", QVariantList{section}}}));
    open(destinations::practice());
    touch({"名校组卷", "初中语文"});
    look("practice-many-versions");
    window.resize(320, 472);
    ASSERT_TRUE(waitFor([&] { return window.top()->height() == 472; }));
    pressKey(Qt::Key_End);
    tap(findText("第30版"));
    EXPECT_TRUE(isMarked("第30版"));
    touch({"确定"});
    EXPECT_EQ(stored("starTeacher_Info", "middle")["version"], "第30版");
}

TEST_F(PracticeTest, EachTabOfAPaperListHasItsOwnSubject)
{
    open(destinations::practice());
    touch({"高中", "五年真题", "高中语文"});
    EXPECT_TRUE(findText("理综"));
    look("practice-subjects");
    touch({"物理"});
    look("practice-papers");
    touch({"2016年广东高考物理试卷", text("practice.noAnswering"), "确定", "知识点", "高中语文"});
    EXPECT_FALSE(findText("理综"));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {5, 5});
    EXPECT_FALSE(findText("请您选择科目"));
    EXPECT_EQ(stored("fiveYearReal_Paper", "high"), (QVariantMap{{"subject", "物理"}, {"subjectID", "203"}}));
    EXPECT_EQ(stored("fiveYearReal_Info", "high")["subjectID"], "200");
    EXPECT_EQ(stored("fiveYearReal_Info", "middle")["subjectID"], "189");
    goBack();
    touch({"三年模拟", "2016年四川高考语文模拟卷（一）", "确定"});
    goBack();
    service.failOnce("/question/question/getPapersList", Failure::slow(300)); // so it comes after the next subject's
    tapText("三年模拟");
    tapText("高中语文");
    touch({"物理"});
    EXPECT_FALSE(findText("2016年四川高考语文模拟卷（一）"));
}

TEST_F(PracticeTest, ListsShowWhatTheServiceHas)
{
    open(destinations::listening());
    EXPECT_TRUE(findText("2016年北京中考英语听力"));
    look("practice-listening");
    goBack();
    service.failOnce("/question/question/getPadErQuestionBySubject", Failure::cut());
    touch({"我的错题", "重新加载", "2题", "确定"});
    look("practice-wrong-questions");
    goBack();
    service.failOnce("/question/question/getPadCollectionQuestionBySubject",
                     answer(R"({"err_no": 0, "results": null})"));
    touch({"我的收藏", "您还没有收藏过任何试题，您可先去“练与测”转转~"});
}

TEST_F(PracticeTest, EachGradeKeepsItsPickUntilOneIsConfirmed)
{
    ServiceManager::defaultServiceManager().banIDArray = {"195"};
    QSignalSpy confirmed(askForSubject({}), &ScreenSubjectAndGradeView::confirmed);
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {5, 5});
    touch({"确定", "高中", "物理", "初中", "政治", "确定"});
    look("practice-grade-and-subject");
    EXPECT_TRUE(confirmed.isEmpty());
    touch({"高中"});
    EXPECT_FALSE(findText("理综")) << "nine are shown";
    touch({"确定"});
    EXPECT_EQ(confirmed.value(0), (QVariantList{"高中", "物理"}));
}

TEST_F(PracticeTest, WhoFindsNoSubjectCanLeave)
{
    QStringList &banned = ServiceManager::defaultServiceManager().banIDArray;
    for (const char *section : {subjects::junior, subjects::senior})
        for (const subjects::Entry &subject : subjects::all(section))
            banned.append(subject.id);
    const QPointer chooser = askForSubject({});
    EXPECT_TRUE(findText(text("subjects.noneOpen")));
    look("practice-no-subject");
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {5, 5});
    EXPECT_TRUE(waitFor([&] { return !chooser; }));
    banned.clear();
}

TEST_F(PracticeTest, AShortTableGivesFewerSubjects)
{
    const QVariantMap section{{"section", "初中"},
                              {"content", QVariantList{QVariantMap{{"Subject", "初中语文"}, {"ID", 189}}}}};
    ASSERT_TRUE(propertylist::write(basicdata::pathOf("Subject"), QVariantMap{{"results", QVariantList{section}}}));
    QSignalSpy confirmed(askForSubject("初中语文"), &ScreenSubjectAndGradeView::confirmed);
    EXPECT_TRUE(isMarked("初中") && isMarked("语文"));
    touch({"高中", "初中", "确定"});
    EXPECT_EQ(confirmed.value(0), (QVariantList{"初中", "语文"}));
}

}
