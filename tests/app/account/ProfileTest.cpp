#include "app/account/profile/ZZMyAccountViewController.h"
#include "app/common/views/CropView.h"
#include "app/common/views/RKCropImageController.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/scrolling/ZoomView.h"
#include "tests/app/account/StudentTest.h"

#include <QSignalSpy>

namespace {

constexpr char loads[] = "/student/studentinfo/info_list", saves[] = "/student/studentinfo/student_insert";

struct ProfileTest : StudentTest {
    ProfileTest() { start(); }

    void rename(const QString &from, const QString &to)
    {
        touch({from});
        fill({to});
        touch({"完成"});
    }
};

TEST_F(ProfileTest, SavesWhatWasEdited)
{
    touch({"个人资料 >"});
    look("account-profile");
    const auto loaded = count(loads);
    touch({"林晓雨"});
    look("account-edit-name");
    fill({"一二三四五六七八九十"});
    touch({"完成", "女", "保密", "家庭住址:"});
    look("account-edit-address");
    window.findChild<TextArea *>()->clear();
    touch({"完成", "杭州市云溪实验中学"});
    EXPECT_EQ(title(), "个人资料") << "a school that is set stays";
    EXPECT_EQ(count(loads), loaded) << "coming back from an editor keeps the edits";
    touch({"保存"});

    const service::Request saved = last(saves);
    EXPECT_EQ(saved["full_name"], "一二三四五六七八九十");
    EXPECT_EQ(saved["sex"], "0");
    EXPECT_EQ(saved["address"], "");
    EXPECT_EQ(saved["county"], "330106");
    EXPECT_EQ(saved["unit_id"], "33010601");
    EXPECT_EQ(stack().screens().size(), 1);
    EXPECT_TRUE(findText("一二三四五六七八九十"));
    EXPECT_EQ(settings.text(keys::nick), "一二三四五六七八九十") << "as teachers and classmates see it";
}

TEST_F(ProfileTest, ARefusedNameIsNotTakenOver)
{
    touch({"个人资料 >"});
    rename("林晓雨", "小林");
    service.fail(saves, Failure::error(7, "名字不可用"));
    goBack();
    touch({"保存"});
    EXPECT_EQ(hints::current(), "名字不可用");
    goBack();
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(findText("小林")) << "Escape gives nothing up";
    goBack();
    touch({"放弃保存"});
    EXPECT_TRUE(findText("林晓雨"));
    EXPECT_EQ(count(saves), 1);
}

TEST_F(ProfileTest, ARefusalIsNoProfile)
{
    settings.set(keys::county, 330106);
    service.failOnce(loads, Failure::error(7, "维护中"));
    touch({"个人资料 >", "保存"});
    look("account-profile-failed");
    EXPECT_EQ(count(saves), 0);
    EXPECT_EQ(settings.integer(keys::county), 330106);
    service.failOnce(loads, answer(R"({"err_no": 0, "results": {"full_name": "0", "sex": 9, "province": null}})"));
    touch({"重新加载", "请输入家庭住址"});
    goBack();
    touch({"保存"});
    EXPECT_TRUE(findText("请输入姓名/昵称"));
    EXPECT_EQ(count(saves), 0) << "not without a name";
    EXPECT_EQ(settings.integer(keys::county), 0);
}

TEST_F(ProfileTest, TheNameEditorKeepsToItsRules)
{
    touch({"个人资料 >", "林晓雨"});
    auto *field = stack().top()->findChild<TextField *>();
    field->clear();
    type(field, "a b");
    field->insert("c d😀e");
    EXPECT_EQ(field->text(), "abc de");
    for (const auto &[name, warning] : {std::pair("", "不能为空!"), {"一二三四五六七八九十1", "不能超过10个字符"}}) {
        fill({name});
        touch({"完成", warning, "确定"});
    }
    EXPECT_EQ(title(), "修改姓名/昵称");
}

TEST_F(ProfileTest, ANewAvatarIsUploadedAtOnceAndSavedWithTheRest)
{
    touch({"个人资料 >"});
    QImage photo(80, 80, QImage::Format_RGB32);
    photo.fill(Qt::blue);
    stack().find<ZZMyAccountViewController>()->uploadAvatar(photo);
    ASSERT_TRUE(waitFor([] { return hints::current().isEmpty(); }));
    EXPECT_EQ(last("/upload")["ac"], "public");
    goBack();
    touch({"您的资料已修改，是否保存？", "保存"});
    EXPECT_THAT(last(saves)["pic"].toStdString(), testing::HasSubstr("/files/"));
    EXPECT_EQ(settings.value(keys::myInfo).toMap()["pic"], last(saves)["pic"]) << "the me tab has loaded it";
}

TEST_F(ProfileTest, ANewStudentIsToldWhatIsMissingBeforeAnythingIsDropped)
{
    start("13800000003");
    touch({"个人资料 >", "请输入家庭住址"});
    window.findChild<TextArea *>()->setText("青禾路 1 号");
    touch({"完成"});
    goBack();
    touch({"您的资料已修改，是否保存？", "保存"});
    EXPECT_EQ(hints::current(), "请先输入姓名/昵称");
    touch({"请输入姓名/昵称"});
    fill({"小林"});
    touch({"完成", "保存"});
    EXPECT_EQ(last(saves)["address"], "青禾路 1 号");
    EXPECT_EQ(stack().screens().size(), 1);
}

TEST_F(ProfileTest, WhoseLoginHasEndedSignsInAndGoesOn)
{
    touch({"个人资料 >"});
    rename("林晓雨", "小林");
    (void)service.signIn("13800000001"); // elsewhere
    touch({"保存"});
    ASSERT_TRUE(waitFor([] { return findText("忘记密码?"); }));
    fill({"13800000001", "tovani123"});
    QTest::keyClick(window.top()->findChildren<TextField *>()[1], Qt::Key_Return);
    ASSERT_TRUE(waitFor([] { return !findText("忘记密码?"); }));
    settle();
    touch({"保存"});
    EXPECT_EQ(last(saves)["full_name"], "小林");
    EXPECT_EQ(stack().screens().size(), 1);
    leaveMessaging();
}

TEST_F(ProfileTest, TheAvatarsFrameStaysSquareAndOnThePhoto)
{
    QImage photo(1000, 500, QImage::Format_RGB32);
    photo.fill(Qt::gray);
    auto *crop = new RKCropImageController(photo, CropShape::Square);
    QSignalSpy cut(crop, &RKCropImageController::cropImageViewControllerDidFinished);
    window.present(crop);
    auto *view = crop->findChild<CropView *>();
    const QPoint middle = view->rect().center(), edge(view->width() / 4, middle.y());
    drag(view, edge, edge + QPoint(view->width() / 8, 0));
    drag(view, middle, middle + QPoint(view->width() / 2, 0));
    EXPECT_DOUBLE_EQ(view->visibleRect().right(), 1);
    touch({"确定"});
    const QSize size = cut.value(0).value(0).value<QImage>().size();
    EXPECT_NEAR(size.width(), 250, 10);
    EXPECT_NEAR(size.height(), size.width(), 3);
}

TEST_F(ProfileTest, OfAnEnlargedPhotoTheAvatarIsWhatIsSeen)
{
    auto *crop = new RKCropImageController(QImage(500, 500, QImage::Format_RGB32), CropShape::Square);
    window.present(crop);
    auto *view = crop->findChild<CropView *>();
    const int side = view->width();
    auto *zoom = qobject_cast<ZoomView *>(view->parentWidget());
    zoom->zoomTo(2, {0, 0});
    EXPECT_EQ(view->visibleRect(), QRectF(0, 0, 0.5, 0.5));
    drag(zoom, zoom->rect().center(), zoom->rect().center() - QPoint(side / 4, 0));
    EXPECT_NEAR(view->visibleRect().left(), 0.125, 0.01) << "the finger moves the photo";
    EXPECT_NEAR(view->visibleRect().width(), 0.5, 0.01);
    zoom->reset();
    EXPECT_EQ(view->visibleRect(), QRectF(0, 0, 1, 1));
}

TEST_F(ProfileTest, AnAvatarIsCutFromAScreenshotOfManyPages)
{
    auto *crop = new RKCropImageController(QImage(500, 5000, QImage::Format_RGB32), CropShape::Square);
    window.present(crop);
    auto *view = crop->findChild<CropView *>();
    auto *zoom = view->parentWidget();
    EXPECT_EQ(view->width(), zoom->width());
    drag(zoom, zoom->rect().center(), zoom->rect().center() + QPoint(0, 200));
    EXPECT_NEAR(view->visibleRect().top(), 0, 0.001) << "also its very beginning";
    EXPECT_NEAR(view->visibleRect().height(), 0.1, 0.001);
}

}
