#include "app/common/CommonModel.h"
#include "app/homework/papers/WordConversion.h"
#include "app/homework/papers/XGDownLoadListViewController.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/base/Zip.h"
#include "platform/ui/screens/HintPanel.h"
#include "platform/ui/scrolling/PageView.h"
#include "service/WordDocument.h"
#include "tests/app/homework/SignedInTest.h"
#include "tests/support/FakePrograms.h"

#include <QDir>

namespace {

using service::Failure;

class DownloadsTest : public SignedInTest
{
protected:
    DownloadsTest()
    {
        for (const XGFileModel &file : papers.own())
            papers.deleteFileAtIndex(file.ID);
        QFile::remove(WordConversion::pdfOf(document));
    }

    void addRows(int count, qint64 student = 10001)
    {
        for (int number = 1; number <= count; ++number)
            EXPECT_TRUE(papers.insertFileWithFileID(QString::number(number), student, 1, QString("卷%1").arg(number), 1,
                                                    "", QString("2015-03-01 09:30:%1").arg(10 + number)));
    }

    void preview(const QString &name = "一次函数",
                 const QByteArray &paper = service::wordDocument("一次函数", {"1. 第一题"}))
    {
        QDir().mkpath(QFileInfo(document).path());
        QFile file(document);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(paper);
        file.close();
        ASSERT_TRUE(papers.insertFileWithFileID("paper", 10001, 1, name, 1, name, "2015-03-01 09:30:00"));
        stack->push(new XGDownLoadListViewController);
        tap(list()->cellAt({0, 0}));
    }

    static bool says(const QString &key, int milliseconds = 5000)
    {
        return waitFor([&] { return findText(text(key)); }, milliseconds);
    }

    DownloadedPapers papers;
    const QString document = DownloadedPapers::pathOf("paper");
};

TEST_F(DownloadsTest, ListsTheStudentsOwnTenAtATime)
{
    addRows(25);
    addRows(3, 10002);
    stack->push(new XGDownLoadListViewController);
    EXPECT_TRUE(findText("卷25", list()->cellAt({0, 0})));
    savePicture(window, "downloads-list");
    for (int rows : {10, 20, 25, 25}) {
        EXPECT_EQ(list()->rowCount(), rows);
        list()->scrollToEnd(false);
    }
    list()->pulled();
    EXPECT_EQ(list()->rowCount(), 10);
}

TEST_F(DownloadsTest, NoRowIsSkippedAfterADeletion)
{
    addRows(12);
    stack->push(new XGDownLoadListViewController);
    drag(list()->cellAt({0, 0}), {250, 30}, {100, 30});
    ASSERT_TRUE(waitFor([] { return tapText("删除"); }));
    EXPECT_EQ(papers.own().first().paperName, "卷11");
    list()->scrollToEnd(false);
    EXPECT_EQ(list()->rowCount(), 11);
}

TEST_F(DownloadsTest, ADocumentThatIsGoneSaysSo)
{
    stack->push(new XGDownLoadListViewController);
    EXPECT_TRUE(findText("你当前没有任何下载记录哦~"));
    addRows(1);
    list()->pulled();
    ASSERT_TRUE(tapText("卷1"));
    EXPECT_TRUE(says("preview.missing"));
    EXPECT_FALSE(stack->top()->navigationItem().right);
}

TEST_F(DownloadsTest, TheRealOfficeMakesThePreviewAndFetchesNothingForIt)
{
    if (!WordConversion::isPossible())
        GTEST_SKIP() << "LibreOffice is not installed";
    preview("一次函数",
            R"(<?xml version="1.0"?>
        <office:document xmlns:office="urn:oasis:names:tc:opendocument:xmlns:office:1.0"
            xmlns:text="urn:oasis:names:tc:opendocument:xmlns:text:1.0"
            xmlns:draw="urn:oasis:names:tc:opendocument:xmlns:drawing:1.0" xmlns:xlink="http://www.w3.org/1999/xlink"
            office:mimetype="application/vnd.oasis.opendocument.text"><office:body><office:text><text:p><draw:frame>
        <draw:image xlink:href=")"
                + service.address().toUtf8() + R"(/linked.png"/>
        </draw:frame></text:p></office:text></office:body></office:document>)");
    EXPECT_TRUE(says("preview.byOffice", 90'000));
    EXPECT_TRUE(service.requests("/linked.png").isEmpty());
}

// LibreOffice draws no dots below characters.
TEST_F(DownloadsTest, TheOfficeGetsADottedLineForDotsWhereverTheyStand)
{
    const std::tuple<const char *, const char *, const char *> parts[] = {
        {"word/document.xml", R"(<w:em w:val="dot"/>字)", R"(<w:u w:val="dottedHeavy"/>字)"},
        {"word/styles.xml", R"(<w:em w:val="underDot"/>)", R"(<w:u w:val="dottedHeavy"/>)"},
        {"word/header1.xml", R"(<w:em w:val="none"/>)", R"(<w:em w:val="none"/>)"},
        {"word/media/1.jpg", R"(<w:em w:val="dot"/>)", R"(<w:em w:val="dot"/>)"},
    };
    const QTemporaryDir folder;
    const QDir made(folder.filePath("made")), given(folder.filePath("given"));
    ASSERT_TRUE(made.mkpath("word/media"));
    QList<zip::Entry> entries;
    for (const auto &[name, content, expected] : parts) {
        ASSERT_TRUE(folders::writeFile(made.filePath(name), content));
        entries.append({made.filePath(name), name});
    }
    ASSERT_TRUE(zip::pack(folder.filePath("paper"), entries));
    const QString taken = folder.filePath("taken");
    FakePrograms programs;
    programs.install("soffice", "cp \"$7\" " + taken.toUtf8());
    preview("语文", folders::readFile(folder.filePath("paper")));
    ASSERT_TRUE(says("preview.failed"));
    ASSERT_TRUE(zip::unpack(taken, given.path(), 1'000'000));
    for (const auto &[name, content, expected] : parts)
        EXPECT_EQ(folders::readFile(given.filePath(name)).toStdString(), expected) << name;
}

TEST_F(DownloadsTest, APreviewIsMadeOnce)
{
    const QString pages = home.filePath("pages.pdf");
    QFile::copy(":/service/books/lunyu.pdf", pages);
    FakePrograms programs;
    programs.install("soffice", "[ $(ulimit -d) != unlimited ] && cp " + pages.toUtf8() + " \"$6/paper.pdf\"");
    preview();
    EXPECT_TRUE(says("preview.byOffice"));

    programs.install("soffice", "exit 1");
    stack->pop();
    tap(list()->cellAt({0, 0}));
    EXPECT_TRUE(says("preview.byOffice"));
}

TEST_F(DownloadsTest, AnOfficeThatFailsLeavesTheSystemsProgram)
{
    FakePrograms programs;
    programs.install("xdg-open");
    for (const char *script : {"exit 0", "touch \"$6/paper.pdf\"; exit 1", "kill -9 $$"}) {
        programs.install("soffice", script);
        preview();
        EXPECT_TRUE(says("preview.failed")) << script;
    }
    ASSERT_TRUE(tapText(text("preview.open")));
    EXPECT_TRUE(waitFor([&] { return programs.argumentsOf("xdg-open") == QStringList{document}; }));
}

TEST_F(DownloadsTest, LeavingStopsTheOffice)
{
    FakePrograms programs;
    programs.install("soffice", "sleep 60 & echo $! > \"$0.worker.arguments\"; wait");
    preview();
    ASSERT_TRUE(waitFor([&] { return !programs.argumentsOf("soffice.worker").isEmpty(); }));
    const QString worker = "/proc/" + programs.argumentsOf("soffice.worker").first() + "/exe";
    ASSERT_TRUE(QFile::exists(worker));
    stack->pop();
    EXPECT_TRUE(waitFor([&] { return !QFile::exists(worker); }));
}

TEST_F(DownloadsTest, WithoutAnOfficeTheSystemOpensItOrSaysThatItCannot)
{
    FakePrograms programs;
    preview();
    EXPECT_TRUE(says("preview.noProgram"));

    programs.install("xdg-open");
    preview();
    EXPECT_TRUE(waitFor([&] { return programs.argumentsOf("xdg-open") == QStringList{document}; }));
    EXPECT_TRUE(says("preview.bySystem"));
    savePicture(window, "downloads-by-system");

    programs.install("xdg-open", "exit 3");
    ASSERT_TRUE(tapText(text("preview.open")));
    EXPECT_TRUE(says("preview.noProgram"));
}

TEST_F(DownloadsTest, IsMailedUnderTheHomeworksName)
{
    FakePrograms programs;
    programs.install("xdg-email");
    for (const auto &[name, attached] : {std::pair<QString, QString>("函数（一）", "函数（一）.docx"),
                                         {"", "作业.docx"},
                                         {"../a,/etc/b'\\x2c", "_._a__etc_b__x2c.docx"},
                                         {QString(300, u'长'), QString(60, u'长') + ".docx"}}) {
        for (const XGFileModel &file : papers.own())
            papers.deleteFileAtIndex(file.ID);
        programs.forget("xdg-email");
        preview(name);
        stack->top()->navigationItem().right->tapped();
        ASSERT_TRUE(waitFor([&] { return !programs.argumentsOf("xdg-email").isEmpty(); }));
        const QFileInfo attachment(programs.argumentsOf("xdg-email").value(2));
        EXPECT_EQ(attachment.fileName(), attached);
        EXPECT_EQ(attachment.size(), QFileInfo(document).size());
    }
    programs.install("xdg-email", "exit 3");
    stack->top()->navigationItem().right->tapped();
    EXPECT_TRUE(says("mail.noProgram"));
}

class PaperDownloadTest : public DownloadsTest
{
protected:
    // What the student is told in the end.
    QString download(const QString &state)
    {
        downLoadWithModel(
            CommonModel::initWithHomeWorkItem(
                {{"id", "7"}, {"homework_id", paperID}, {"homework_name", "一次函数"}, {"submit_status", state}}),
            *stack);
        EXPECT_TRUE(waitFor([this] { return !stack->findChild<HintPanel *>(); }));
        return tapText("确定") ? "下载成功" : hints::current();
    }

    static constexpr int paperID = 601;
    static constexpr char student[] = "/examples/Core/paper/student.php";
    static constexpr char teacher[] = "/examples/Core/paper/teacher.php";
};

TEST_F(PaperDownloadTest, OnlyWhoHasHandedInGetsTheSolutions)
{
    for (const auto &[state, page] : {std::pair("未提交", student), {"暂存", student}, {"已提交", teacher}}) {
        service.forgetRequests();
        EXPECT_EQ(download(state), "下载成功");
        EXPECT_EQ(service.requests(page).size(), 1) << state;
    }
    ASSERT_EQ(papers.own().size(), 3);
    const XGFileModel file = papers.own().first();
    EXPECT_THAT(file.fileID.toStdString(), testing::MatchesRegex("[0-9]{14}" + std::to_string(paperID)));
    EXPECT_EQ(file.homeWorkID, 7);
    EXPECT_GT(QFileInfo(DownloadedPapers::pathOf(file.fileID)).size(), 0);
}

TEST_F(PaperDownloadTest, AFailureLeavesNoRow)
{
    const auto address = [](const QString &url) { return Failure::answer(QJsonObject{{"downurl", url}}); };
    for (const auto &[failure, told] : {std::pair(Failure::error(1, "该试卷不存在"), "该试卷不存在"),
                                        {Failure::answer(service::Response{200, ""}), "下载失败"},
                                        {address(""), "下载失败"},
                                        {address("file:///etc/hostname"), "下载失败"},
                                        {address(service.address() + "/documents/0.docx"), "下载失败"}}) {
        service.failOnce(student, failure);
        EXPECT_EQ(download("未提交"), told);
    }
    EXPECT_TRUE(papers.own().isEmpty());
}

}
