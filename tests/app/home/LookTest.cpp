#include "app/common/views/KSHCaptureButton.h"
#include "app/home/CFindexBtn1CollectionViewCell.h"
#include "app/home/Carousel.h"
#include "app/shell/CustomViewController.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "tests/app/shell/ShellTest.h"

namespace {

// The first screens of the client as a new student meets them, saved at every size as pictures to look at.
class FirstScreens : public ShellTest, public testing::WithParamInterface<QSize>
{
protected:
    FirstScreens()
    {
        service.mend(); // with a notice
        window.resize(GetParam());
    }

    void save(const QString &name)
    {
        settle();
        savePicture(window, QString("home-%1-%2").arg(name).arg(window.width()));
    }

    bool waitForText(const QString &text)
    {
        return waitFor([&] { return findText(text); });
    }
};

TEST_P(FirstScreens, FromTheGuideToSharing)
{
    settings.remove(keys::firstStart_1);
    settings.remove(keys::currentDay);
    delegate.didFinishLaunchingWithOptions();
    save("guide-1");
    ASSERT_TRUE(tapText("每天进步一点点"));
    save("guide-2");
    pressKey(Qt::Key_Space);
    save("guide-3");
    signIn();
    ASSERT_TRUE(tapText("立即体验"));
    QWidget *notice = nullptr;
    ASSERT_TRUE(waitFor([&] { return (notice = window.findChild<QWidget *>("notice")); }));
    save("notice");
    tap(notice);
    auto *stack = static_cast<NavigationController *>(delegate.customTab->screen(0));
    ASSERT_EQ(stack->screens().size(), 2);
    EXPECT_TRUE(waitFor([] { return !findText("加载中..."); }));
    stack->top()->navigationItem().right->tapped();
    save("share");
    tapText("取消");
    stack->pop();
    save("index");
    stack->top()->navigationItem().right->tapped();
    ASSERT_TRUE(waitForText("期末复习计划来了，每天 20 分钟"));
    save("pushes");
    stack->pop();
    settings.set(keys::school_s, false);
    delegate.customTab->select(2);
    delegate.customTab->select(0);
    save("school");
}

// What other screens may place: the banner, its buttons and the capture button.
TEST_P(FirstScreens, Parts)
{
    auto *screen = new ViewController;
    screen->setBackground(theme::faint);
    auto *banner = new RootTableViewCell(screen);
    place(banner, {0, 0, 320, 130});
    banner->configUIWithArray({"", "", ""});
    auto *carousel = new CFIndexCollectionViewCell(screen);
    place(carousel, {0, 400, 320, 150});
    carousel->configUIWithArray({"student_yd1", "student_yd2"});
    int chosen = 0;
    auto *buttons = new CFindexBtn1CollectionViewCell(screen);
    place(buttons, {0, 140, 320, 80});
    QObject::connect(buttons, &CFindexBtn1CollectionViewCell::typeClicked, [&](int type) { chosen = type; });
    for (const bool recording : {false, true}) {
        auto *capture = new KSHCaptureButton(screen);
        capture->setAccessibleName("拍照");
        capture->setChecked(recording);
        capture->move(recording ? 180 : 80, 280);
    }
    window.setRoot(screen);
    window.show();
    EXPECT_EQ(banner->currentPage(), 1);
    EXPECT_EQ(carousel->currentPage(), 0);
    ASSERT_TRUE(tapText("问答"));
    EXPECT_EQ(chosen, 3);
    save("parts");
}

TRY_AT_EVERY_SIZE(FirstScreens);

}
