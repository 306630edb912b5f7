#include "platform/ui/Newcomer.h"
#include "tests/app/account/StudentTest.h"

namespace {

constexpr char saves[] = "/student/studentinfo/student_insert", provinces[] = "/user/area/getSchollCountryList";

struct SchoolPickerTest : StudentTest {
    SchoolPickerTest()
    {
        for (const char *flag : {"BolProvinceList", "BolCityList", "BolCountyList"})
            settings.remove(flag);
        start("13800000003");
    }

    void showPrompt()
    {
        settings.set(keys::school_s, false);
        delegate.customTab->select(0);
        delegate.customTab->select(2);
    }

    QString savedIds() const
    {
        const service::Request saved = last(saves);
        return QStringList{saved["province"], saved["city"], saved["county"], saved["unit_id"]}.join(' ');
    }
};

TEST_F(SchoolPickerTest, ThePromptLeadsToASchoolThatIsSentAtOnce)
{
    showPrompt();
    look("account-school-prompt");
    touch({"马上完善"});
    EXPECT_FALSE(findText("马上完善")) << "two tabs asked, one prompt was there";
    look("account-school-provinces");
    touch({"浙江省", "杭州市", "西湖区"});
    EXPECT_TRUE(findText("浙江省 杭州市 西湖区"));
    EXPECT_FALSE(settings.contains(keys::county)) << "ids come with the school";
    look("account-school-list");

    service.failOnce(saves, Failure::error(7, "学校不存在"));
    touch({"西湖青禾中学"});
    EXPECT_EQ(hints::current(), "学校不存在");
    EXPECT_FALSE(settings.boolean(keys::school_s));
    tapText("西湖青禾中学");
    auto *chat = new ViewController;
    stack().push(chat); // by a notice
    settle();
    EXPECT_EQ(savedIds(), "330000 330100 330106 33010603");
    EXPECT_EQ(stack().screens().mid(1), QList{chat});
    stack().pop();
    EXPECT_FALSE(findText("马上完善"));
}

TEST_F(SchoolPickerTest, ATypedSchoolLeavesTheRestOfTheProfileAlone)
{
    showPrompt();
    touch({"马上完善", "北京市", "海淀区", "编辑"});
    EXPECT_EQ(title(), "请输入学校名称");
    fill({"清河新校"});
    touch({"完成"});
    EXPECT_EQ(savedIds(), "110000 110100 110108 0");
    EXPECT_EQ(last(saves)["school_t"], "清河新校");
    EXPECT_FALSE(last(saves).fields.contains("full_name"));
    EXPECT_TRUE(settings.boolean(keys::school_s));
}

TEST_F(SchoolPickerTest, TheProfileSendsAFoundSchoolWhenItIsSaved)
{
    touch({"个人资料 >", "请输入姓名/昵称"});
    fill({"新同学"});
    service.failOnce("/user/area/getSchoolNameList", Failure::error(7, ""));
    touch({"完成", "请输入所属学校", "江苏省", "南京市", "玄武区"});
    auto *search = stack().top()->findChild<TextField *>();
    type(search, "书");
    touch({"重新加载"});
    type(search, "书");
    EXPECT_FALSE(findText("南京市远航学校"));
    QTest::keyClick(search, Qt::Key_Backspace);
    EXPECT_FALSE(findText("玄武书香中学")) << "an empty text is in no name";
    QTest::keyClick(search, Qt::Key_Return);
    EXPECT_TRUE(findText("南京市远航学校"));
    type(search, "书香");
    touch({"玄武书香中学"});
    EXPECT_EQ(title(), "个人资料");
    EXPECT_EQ(count(saves), 0);
    touch({"保存"});
    EXPECT_EQ(last(saves)["school_t"], "玄武书香中学");
    EXPECT_EQ(savedIds(), "320000 320100 320102 32010202");
}

TEST_F(SchoolPickerTest, AreasAreFetchedUntilTheyHaveCome)
{
    service.failOnce(provinces, Failure::error(7, ""));
    service.failOnce(provinces, answer(R"({"err_no": 0, "results": null})"));
    touch({"个人资料 >", "请输入所属学校"});
    EXPECT_EQ(hints::current(), "加载失败");
    for (int attempt = 2; attempt <= 3; ++attempt) {
        touch({"重新加载"});
        ASSERT_TRUE(waitFor([&] { return count(provinces) == attempt && api().isIdle(); }));
    }
    goBack();
    touch({"请输入所属学校", "四川省"});
    EXPECT_EQ(count(provinces), 3) << "the file serves from now on";
}

TEST_F(SchoolPickerTest, WhoGoesBackIsNotAskedAgainInThisSignIn)
{
    showPrompt();
    touch({"马上完善"});
    goBack();
    delegate.customTab->select(0);
    EXPECT_FALSE(findText("马上完善"));
    start("13800000003");
    showPrompt();
    EXPECT_TRUE(findText("马上完善"));
}

TEST_F(SchoolPickerTest, ThePromptGoesWhenTheRenewedLoginTellsOfASchool)
{
    start("13800000001");
    showPrompt();
    ASSERT_TRUE(findText("马上完善"));
    session::resume();
    settle();
    EXPECT_FALSE(findText("马上完善"));
    const auto below = [&] { return window.childAt(window.rect().center()); };
    EXPECT_FALSE(canHaveBeenSeen(below())) << "a press that was meant for the prompt hits nothing else";
    EXPECT_TRUE(waitFor([&] { return canHaveBeenSeen(below()); }));
}

TEST_F(SchoolPickerTest, WhoseLoginHasEndedMaySignInThere)
{
    showPrompt();
    touch({"马上完善", "天津市", "和平区"});
    (void)service.signIn("13800000003");
    touch({"和平青禾中学"});
    EXPECT_TRUE(findText("忘记密码?"));
    goBack();
    EXPECT_TRUE(findText("和平青禾中学"));
}

}
