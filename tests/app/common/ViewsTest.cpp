#include "app/common/pdf/ZPDFReaderController.h"
#include "app/common/utils/ImageScaling.h"
#include "app/common/utils/ReadingProgram.h"
#include "app/common/utils/VUDMessageHelper.h"
#include "app/common/views/HYAvatarBrowser.h"
#include "app/common/views/ImageViewController.h"
#include "app/common/views/PopListView.h"
#include "app/common/views/RKCropImageController.h"
#include "app/common/views/SmallViews.h"
#include "app/common/views/VUDNavigationBar.h"
#include "app/common/views/XGNoDataView.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ZoomView.h"
#include "tests/support/FakePrograms.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QPainter>
#include <QSignalSpy>
#include <QTemporaryFile>
#include <QTest>
#include <QUrl>
#include <QUrlQuery>

namespace {

// Each hundredth of the photo's width and height has a colour of its own.
QImage photo(QSize size)
{
    QImage picture(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            picture.setPixel(x, y, qRgb(x * 100 / size.width(), 150, y * 100 / size.height()));
    return picture;
}

class ViewsTest : public testing::TestWithParam<QSize>
{
protected:
    void save(const QString &name) { savePicture(*window, QString("view-%1-%2").arg(name).arg(window->width())); }

    std::unique_ptr<Window> window = showScreen(new ViewController, GetParam());
};

TEST_P(ViewsTest, AnEmptyListSaysSo)
{
    auto *screen = new ViewController;
    auto *list = new ListView(screen);
    place(list, [screen] { return screen->rect(); });
    window->setRoot(new NavigationController(screen));
    list->setEmptyView(new XGNoDataView(XGNoDataView::Kind::Practice));
    list->reload();
    EXPECT_TRUE(findText("您还没有任何练习记录，刷题当学霸，快去“练与测”刷题吧~"));
    save("no-data");
}

TEST_P(ViewsTest, OneOptionIsChosenOrNone)
{
    for (const char *choice : {"高二", ""}) {
        auto *options = new PopListView("选择年级", {"高一", "高二", "高三"});
        QSignalSpy chosen(options, &PopListView::didSelectedIndex);
        QSignalSpy cancelled(options, &PopListView::didCancel);
        window->addOverlay(options, window.get());
        save("options");
        if (*choice)
            tapText(choice);
        else
            QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, {10, 10});
        EXPECT_EQ(chosen.value(0), *choice ? QVariantList{1} : QVariantList());
        EXPECT_EQ(cancelled.size(), *choice ? 0 : 1);
        EXPECT_FALSE(findText("选择年级"));
    }
}

TEST_P(ViewsTest, APhotoIsCutWhereItsLinesStand)
{
    const QImage whole = photo({600, 800});
    auto *screen = new RKCropImageController(whole);
    QImage cropped;
    QObject::connect(screen, &RKCropImageController::cropImageViewControllerDidFinished,
                     [&](const QImage &part) { cropped = part; });
    window->present(screen);
    auto *view = screen->findChild<ZoomView *>();
    const int w = view->width(), h = view->height();
    drag(view, {15, 15}, {w / 2, h / 2});                 // the corner
    drag(view, {w * 3 / 4, h - 15}, {w * 3 / 4, h + 20}); // the line below stops at the photo's end
    save("crop");
    ASSERT_TRUE(tapText("确定"));
    EXPECT_NE(window->top(), screen);
    EXPECT_NEAR(cropped.height(), 400, 8);
    EXPECT_NEAR(cropped.width(), 300 - 15 * 600 / w, 8);
    EXPECT_NEAR(qRed(cropped.pixel(0, 0)), 50, 2);
    EXPECT_NEAR(qBlue(cropped.pixel(0, cropped.height() - 1)), 99, 1);
}

TEST_P(ViewsTest, ADocumentIsReadPageByPage)
{
    const QTemporaryDir folder;
    const QString book = folder.filePath("lunyu.pdf");
    ASSERT_TRUE(QFile::copy(":/service/books/lunyu.pdf", book));
    auto *screen = new ZPDFReaderController("论语", book);
    window->setRoot(new NavigationController(screen));
    auto *pages = screen->findChild<PageView *>();
    ASSERT_TRUE(waitFor([&] { return pages->pageCount() > 1; }));
    fling(pages, {150, pages->height() - 30}, {150, 60});
    EXPECT_TRUE(waitFor([&] { return pages->current() == 1; }));
    EXPECT_TRUE(findText(QString("2 / %1").arg(pages->pageCount())));
    QTest::qWait(500);
    save("pdf");
}

TEST_P(ViewsTest, APictureOpensOverTheWindow)
{
    const QPixmap picture = QPixmap::fromImage(photo({300, 300}));
    auto *head = new PictureView(window->root());
    head->setPicture(picture);
    head->setGeometry(20, 80, 60, 60);
    HYAvatarBrowser::showImage(*head);
    save("avatar");
    const QPointer browser = window->findChild<HYAvatarBrowser *>();
    ASSERT_TRUE(browser);
    tap(browser);
    EXPECT_FALSE(browser && browser->isVisible());

    window->present(new ImageViewController(picture));
    EXPECT_EQ(window->grab().toImage().pixelColor(window->rect().center()).green(), 150);
}

TRY_AT_EVERY_SIZE(ViewsTest);

struct Crop {
    Crop(QSize size, CropShape shape) : screen(new RKCropImageController(photo(size), shape))
    {
        QObject::connect(screen, &RKCropImageController::cropImageViewControllerDidFinished,
                         [this](const QImage &part) { cropped = part; });
        window->present(screen);
        view = screen->findChild<ZoomView *>();
    }

    std::unique_ptr<Window> window = showScreen(new ViewController);
    RKCropImageController *screen;
    ZoomView *view;
    QImage cropped;
};

TEST(CropTest, LinesKeepApartAndInsideAnyPhoto)
{
    for (const QSize size : {QSize(2000, 20), QSize(20, 2000), QSize(1, 1), QSize(640, 480)}) {
        const Crop crop(size, CropShape::Free);
        const QPoint end = crop.view->rect().bottomRight();
        drag(crop.view, {std::min(15, end.x() / 4), std::min(15, end.y() / 4)}, end);
        tapText("确定");
        EXPECT_FALSE(crop.cropped.isNull()) << size.width();
        EXPECT_EQ(crop.cropped.size().boundedTo(size), crop.cropped.size()) << size.width();
    }
}

TEST(CropTest, EveryPartOfAnEnlargedPhotoComesIntoTheSquare)
{
    for (const QSize size : {QSize(600, 800), QSize(800, 600)})
        for (const int way : {-1, 1}) {
            SCOPED_TRACE(testing::Message() << size.width() << ' ' << way);
            const Crop crop(size, CropShape::Square);
            const QPoint middle = crop.view->rect().center();
            crop.view->zoomTo(2, middle);
            for (int times = 0; times < 3; ++times)
                drag(crop.view, middle, middle + way * middle);
            savePicture(*crop.window, QString("crop-square-%1").arg(size.width()));
            tapText("确定");
            EXPECT_NEAR(crop.cropped.width(), 300, 3);
            EXPECT_NEAR(crop.cropped.height(), 300, 3);
            const QRect part = crop.cropped.rect();
            const QRgb corner = crop.cropped.pixel(way > 0 ? part.topLeft() : part.bottomRight());
            EXPECT_NEAR(qRed(corner), way > 0 ? 0 : 99, 1);
            EXPECT_NEAR(qBlue(corner), way > 0 ? 0 : 99, 1);
        }
}

TEST(CropTest, ASquareGrowsNoFurtherThanThePhotoBelowIt)
{
    const Crop crop({600, 800}, CropShape::Square);
    const QPoint middle = crop.view->rect().center(), line(crop.view->width() - 2, middle.y()), inwards(100, 0);
    crop.view->zoomTo(2, middle);
    drag(crop.view, line, line - inwards);
    drag(crop.view, {20, middle.y()}, middle * 2);
    const auto part = [&] { return crop.screen->findChild<CropView *>()->visibleRect(); };
    EXPECT_NEAR(part().x(), 0, 0.01);
    EXPECT_NEAR(part().width(), 0.2, 0.01);
    drag(crop.view, line - inwards, line);
    EXPECT_NEAR(part().x(), 0, 0.01);
    EXPECT_NEAR(part().width(), 0.35, 0.01);
}

TEST(DocumentTest, WhatIsNoDocumentIsNotOpened)
{
    QTemporaryFile text;
    ASSERT_TRUE(text.open());
    text.write("homework");
    text.flush();
    for (const QString &file : {text.fileName(), QString("/nowhere.pdf"), QString()}) {
        const auto window = showScreen(new ZPDFReaderController("作业", file));
        EXPECT_TRUE(waitFor([] { return findText("这份文档打不开，文件可能已损坏"); }));
    }
}

// Its mark makes the page red.
TEST(DocumentTest, WhatATeacherAddedIsSeenAndItsNameLeavesThePageNumberFree)
{
    QTemporaryFile file;
    ASSERT_TRUE(file.open());
    file.write("%PDF-1.7\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n"
               "2 0 obj<</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 600 800]>>endobj\n"
               "3 0 obj<</Type/Page/Parent 2 0 R/Annots[4 0 R]>>endobj\n"
               "4 0 obj<</Type/Annot/Subtype/Highlight/Rect[0 0 600 800]/AP<</N 5 0 R>>>>endobj\n"
               "5 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 600 800]/Length 25>>stream\n"
               "1 0 0 rg 0 0 600 800 re f\nendstream endobj\ntrailer<</Root 1 0 R>>\n%%EOF");
    file.flush();
    const QString name = "义务教育课程标准实验教科书语文八年级上册（人民教育出版社）课后练习与答案";
    const auto window = showScreen(new ZPDFReaderController(name, file.fileName(), name));
    EXPECT_TRUE(waitFor([&] { return window->grab().toImage().pixelColor(window->rect().center()) == Qt::red; }));
    savePicture(*window, "pdf-marks");
    const auto *pages = window->root()->findChild<PageView *>();
    const QWidget *note = findText(name, pages->parentWidget()), *number = findText("1 / 1");
    ASSERT_TRUE(note && number);
    EXPECT_LT(note->geometry().right(), number->geometry().right() - 50);
}

// The system tells of the end of the thread that started a program, which in the client is the last to end.
TEST(ReadingProgramTest, EndsWithTheClient)
{
    QTemporaryFile number;
    ASSERT_TRUE(number.open());
    std::unique_ptr<ReadingProgram> program;
    const std::unique_ptr<QThread> client(QThread::create([&] {
        const QStringList script{"-c", "echo $$ > \"$0\"; exec sleep 60", number.fileName()};
        program = std::make_unique<ReadingProgram>("/bin/sh", script, std::chrono::seconds(60));
        EXPECT_TRUE(waitFor([&] { return number.size() > 0; }));
        program->moveToThread(qApp->thread());
    }));
    client->start();
    ASSERT_TRUE(client->wait());
    const QString running = "/proc/" + number.readAll().trimmed() + "/exe";
    EXPECT_TRUE(waitFor([&] { return !QFile::exists(running); }));
}

// Each form of the first page shows the next one sixteen times; drawing it takes days.
TEST(DocumentTest, APageThatIsNeverDrawnHoldsNothingUp)
{
    QByteArray document = "%PDF-1.7\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n"
                          "2 0 obj<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]/MediaBox[0 0 600 800]>>endobj\n"
                          "3 0 obj<</Type/Page/Parent 2 0 R/Contents 6 0 R/Resources<</XObject<</X 10 0 R>>>>>>endobj\n"
                          "4 0 obj<</Type/Page/Parent 2 0 R/Contents 5 0 R>>endobj\n"
                          "5 0 obj<</Length 25>>stream\n1 0 0 rg 0 0 600 800 re f\nendstream endobj\n"
                          "6 0 obj<</Length 5>>stream\n/X Do\nendstream endobj\n";
    for (int form = 10; form < 20; ++form)
        document += QString("%1 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 600 800]/Resources<</XObject<</X %2 0 R>>>>"
                            "/Length 96>>stream\n%3\nendstream endobj\n")
                        .arg(form)
                        .arg(form + 1)
                        .arg(QString("/X Do ").repeated(16))
                        .toUtf8();
    document += "20 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 600 800]/Length 14>>stream\n0 0 600 800 re f\nendstream "
                "endobj\ntrailer<</Root 1 0 R>>\n%%EOF";
    QTemporaryFile file;
    ASSERT_TRUE(file.open() && file.write(document) > 0 && file.flush());

    const auto window = showScreen(new ZPDFReaderController("作业", file.fileName()));
    auto *pages = window->findChild<PageView *>();
    ASSERT_TRUE(waitFor([&] { return pages->pageCount() == 2; }));
    pages->turnTo(1);
    const auto isDrawn = [&] { return window->grab().toImage().pixelColor(window->rect().center()) == Qt::red; };
    EXPECT_TRUE(waitFor(isDrawn, 10'000)); // the first page takes all the memory that it may have, but later
}

TEST(ImageTest, ScalingKeepsTheProportions)
{
    const QImage whole = imageByScalingProportionallyToSize(photo({200, 100}), {100, 100});
    ASSERT_EQ(whole.size(), QSize(100, 100));
    for (const auto &[y, alpha] : {std::pair(24, 0), {25, 255}, {74, 255}, {75, 0}})
        EXPECT_EQ(qAlpha(whole.pixel(0, y)), alpha) << y;

    const QImage middle = imageByScalingProportionallyToMinimumSize(photo({200, 100}), {100, 100});
    ASSERT_EQ(middle.size(), QSize(100, 100));
    EXPECT_EQ(middle.pixel(0, 0), qRgb(25, 150, 0));
}

TEST(BarTest, EachSideReportsItsOwnTap)
{
    const auto window = showScreen(new ViewController, {320, 568});
    auto *bar = new VUDNavigationBar(window->root());
    bar->setGeometry(0, 0, 320, 64);
    bar->addTitle("标题");
    bar->addLeft({.title = "返回", .rect = {0, 20, 60, 44}});
    bar->addRight({.icon = "success", .title = "完成", .rect = {270, 28, 50, 28}});
    (new CFView(window->root()))->move(20, 80);
    (new CustomScreenButton("全屏", window->root()))->setGeometry(40, 80, 80, 36);
    bar->show();
    QSignalSpy left(bar, &VUDNavigationBar::navigtionBarLeftDidTap);
    QSignalSpy right(bar, &VUDNavigationBar::navigtionBarRightDidTap);
    ASSERT_TRUE(tapText("返回"));
    EXPECT_EQ(std::pair(left.size(), right.size()), std::pair(1LL, 0LL));
    EXPECT_EQ(static_cast<Button *>(findText("完成"))->text(), "") << "its picture stands for that";
    tapText("完成");
    EXPECT_EQ(right.size(), 1);
    savePicture(*window, "view-small");
}

TEST(MailTest, EachValueStaysInItsField)
{
    FakePrograms programs;
    programs.install("xdg-email");
    VUDMessageHelper::presentMail(
        {.address = "wang@tovani.example", .subject = "作业 & 答案", .body = "a&bcc=b@c.cn?#%20+"}, {});
    ASSERT_TRUE(waitFor([&] { return !programs.argumentsOf("xdg-email").isEmpty(); }));
    const QUrl opened(programs.argumentsOf("xdg-email").last());
    EXPECT_EQ(opened.path(), "wang@tovani.example");
    EXPECT_EQ(QUrlQuery(opened).queryItems(QUrl::FullyDecoded),
              (QList<std::pair<QString, QString>>{{"subject", "作业 & 答案"}, {"body", "a&bcc=b@c.cn?#%20+"}}));
}

}
