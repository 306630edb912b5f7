#include "app/homework/classics/FamousCollectionViewCell.h"
#include "app/homework/classics/XGFamousListVC.h"
#include "app/homework/papers/FileDownload.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/scrolling/PageView.h"
#include "tests/app/homework/SignedInTest.h"

#include <QDir>

namespace {

using service::Failure;

constexpr char books[] = "/paper/paper/famousbookList";
constexpr char firstBook[] = "/books/xiyouji.pdf";

class ClassicsTest : public SignedInTest
{
protected:
    ClassicsTest()
    {
        QDir(FileDownload::pathOf({})).removeRecursively();
        settings.remove("701");
    }

    bool isLoaded()
    {
        return waitFor([&] { return !stack->top()->findChild<HintPanel *>() && api().isIdle(); });
    }

    void openList()
    {
        stack->push(new XGFamousListVC);
        EXPECT_TRUE(isLoaded());
    }

    QWidget *onCard(const QString &text) { return findText(text, list()->cellAt({0, 0})); }

    QString download()
    {
        hints::hide();
        tap(onCard("下载"));
        EXPECT_TRUE(waitFor([] { return !hints::current().isEmpty(); }));
        return hints::current();
    }

    bool read()
    {
        tap(list()->cellAt({0, 0}));
        EXPECT_TRUE(findText("名著详细"));
        EXPECT_TRUE(isLoaded());
        return stack->top()->findChild<PageView *>() && waitFor([] { return findText("1 / 2"); });
    }

    const QString path = FileDownload::pathOf("701.pdf");
};

TEST_F(ClassicsTest, ADownloadedBookIsReadWithoutTheService)
{
    openList();
    EXPECT_EQ(download(), "下载完成");
    EXPECT_TRUE(onCard("已下载"));
    EXPECT_FALSE(onCard("下载"));
    EXPECT_TRUE(settings.boolean("701"));
    savePicture(window, "classics-list");

    service.fail(firstBook, Failure::status(500));
    EXPECT_TRUE(read());
}

TEST_F(ClassicsTest, ABrokenDownloadGoesOnWhereItEnded)
{
    openList();
    service.failOnce(firstBook, Failure::half());
    EXPECT_EQ(download(), "下载失败");
    EXPECT_FALSE(QFile::exists(path));

    stack->pop();
    openList();
    EXPECT_EQ(download(), "下载完成");
    const QByteArray whole = folders::readFile(QString(":/service") + firstBook);
    EXPECT_EQ(service.requests(firstBook).last().headers["range"], QString("bytes=%1-").arg(whole.size() / 2));
    EXPECT_TRUE(folders::readFile(path) == whole);
}

TEST_F(ClassicsTest, ARunningDownloadOutlastsTheRefillingOfItsCard)
{
    openList();
    service.failOnce(firstBook, Failure::slow(200));
    tap(onCard("下载"));
    list()->reload();
    EXPECT_TRUE(onCard("0%"));
    EXPECT_FALSE(onCard("下载"));
    EXPECT_TRUE(waitFor([&] { return onCard("已下载"); }));
}

TEST_F(ClassicsTest, AFileThatNoDownloadFinishedIsDroppedAndTheBookReadFromTheService)
{
    QDir().mkpath(FileDownload::pathOf({}));
    QFile(path).open(QIODevice::WriteOnly);
    openList();
    EXPECT_FALSE(QFile::exists(path));
    service.failOnce(firstBook, Failure::status(404));
    EXPECT_FALSE(read());
    EXPECT_TRUE(findText(text("classics.notLoaded")));

    stack->pop();
    EXPECT_TRUE(read());
    stack->pop();
    EXPECT_TRUE(onCard("下载"));
}

TEST_F(ClassicsTest, AnUnreadableCopyIsReadAndDownloadedAnew)
{
    openList();
    EXPECT_EQ(download(), "下载完成");
    QFile copy(path);
    ASSERT_TRUE(copy.open(QIODevice::WriteOnly) && copy.write("{\"err_no\": 1000}") > 0);
    copy.close();
    EXPECT_TRUE(read());
    stack->pop();
    ASSERT_TRUE(onCard("下载"));
    EXPECT_EQ(download(), "下载完成");
}

TEST_F(ClassicsTest, AnIdReachesNeitherOtherFoldersNorOtherSettings)
{
    const QString token = settings.text(keys::token);
    for (const auto &[id, outcome] : {std::pair("../outside", "下载失败"), {"", "下载失败"}, {"token", "下载完成"}}) {
        const QJsonObject book{{"id", id}, {"source_path", service.address() + firstBook}};
        service.failOnce(books, Failure::answer(QJsonObject{{"err_no", 0}, {"results", QJsonArray{book}}}));
        openList();
        EXPECT_EQ(download(), outcome) << id;
    }
    EXPECT_TRUE(onCard("已下载"));
    EXPECT_EQ(settings.text(keys::token), token);
}

TEST_F(ClassicsTest, AListThatDidNotComeSaysSo)
{
    for (const Failure &failure : {Failure::error(1, "忙"), Failure::status(500)}) {
        service.failOnce(books, failure);
        openList();
        hints::hide();
        ASSERT_TRUE(tapText(text("list.retry")) && isLoaded());
        EXPECT_EQ(list()->rowCount(), 4);
        stack->pop();
    }
}

}
