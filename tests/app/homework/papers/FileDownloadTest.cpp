#include "app/homework/papers/FileDownload.h"
#include "platform/base/Folders.h"
#include "tests/app/AppTest.h"
#include "tests/support/Screen.h"

#include <QFile>
#include <QSignalSpy>

namespace {

using service::Failure;
using service::Response;

class FileDownloadTest : public AppTest
{
protected:
    FileDownloadTest()
    {
        service.serve("/paper.docx", [this](const service::Request &request) {
            const auto from = request.headers["range"].remove("bytes=").remove('-').toLongLong();
            return from ? part(from) : Response{200, document, "application/msword"};
        });
        QFile::remove(path);
    }

    // The bytes from a place on, perhaps told to be from another.
    Response part(qsizetype from, qsizetype told = -1) const
    {
        const QString range = QString("bytes %1-%2/%3").arg(told < 0 ? from : told).arg(document.size() - 1);
        return {206, document.sliced(from), "application/msword", range.arg(document.size()).toUtf8()};
    }

    bool download(const QString &address)
    {
        QObject owner;
        std::optional<bool> success;
        auto *download = new FileDownload(QUrl(address), path, &owner);
        QObject::connect(download, &FileDownload::finished, [&](bool whole) { success = whole; });
        QObject::connect(download, &FileDownload::progressed, [&](int percent) { progress = percent; });
        EXPECT_TRUE(waitFor([&] { return success.has_value(); }));
        return success.value_or(false);
    }

    bool download() { return download(service.address() + "/paper.docx"); }

    // As when the client is closed halfway.
    void downloadHalf()
    {
        service.failOnce("/paper.docx", Failure::half());
        QObject owner;
        auto *download = new FileDownload(QUrl(service.address() + "/paper.docx"), path, &owner);
        QObject::connect(download, &FileDownload::progressed, [&](int percent) { progress = percent; });
        EXPECT_TRUE(waitFor([&] { return progress == 50; }));
    }

    QByteArray saved() const { return folders::readFile(path); }

    const QByteArray document = [] {
        QByteArray bytes;
        for (int number = 0; number < 40'000; ++number)
            bytes += QByteArray::number(number);
        return bytes;
    }();
    const QString path = folders::documents() + "/filesFolder/1.docx";
    int progress = 0;
};

TEST_F(FileDownloadTest, GoesOnAfterABreakWhateverTheServerAnswers)
{
    struct Case {
        const char *about;
        std::optional<Failure> second; // in place of the rest that was asked for
        bool mendsItself = true;
    };
    const qsizetype half = document.size() / 2;
    const QString rest = QString("bytes=%1-").arg(half);
    for (const auto &[about, second, mendsItself] : {
             Case{"the rest", {}},
             {"the whole file", Failure::answer(Response{200, document})},
             {"bytes from elsewhere", Failure::answer(part(half + 5))},
             {"the start of the file as a part", Failure::answer(part(0))},
             {"the file has changed", Failure::status(412)},
             {"nothing is left to send", Failure::status(416)},
             {"an error", Failure::status(500), false},
             {"no file", Failure::status(404), false},
             {"an error under status 200", Failure::answer(QJsonObject{{"err_no", 1000}}), false},
             {"another break", Failure::half(), false},
         }) {
        SCOPED_TRACE(about);
        service.forgetRequests();
        QFile::remove(path);
        downloadHalf();
        EXPECT_FALSE(QFile::exists(path));
        if (second)
            service.failOnce("/paper.docx", *second);
        EXPECT_EQ(download(), mendsItself);
        if (!mendsItself) {
            EXPECT_FALSE(QFile::exists(path));
            EXPECT_TRUE(download());
        }
        EXPECT_TRUE(saved() == document);
        EXPECT_EQ(progress, 100);
        // Qt may repeat a request that broke, so it need not be the second.
        QList<service::Request> requests = service.requests("/paper.docx");
        requests.removeIf([&](const service::Request &request) { return request.headers["range"] != rest; });
        ASSERT_FALSE(requests.isEmpty());
        EXPECT_NE(requests[0].headers["if-unmodified-since"], "") << "else it may be another file";
    }
}

TEST_F(FileDownloadTest, AnErrorPageIsNoFile)
{
    for (const char *page :
         {"{\"err_no\": 1000}", "<!DOCTYPE html><html>", "\r\n<br />\n<b>Warning</b>", "null", "[]",
          "<html><meta name=vs_targetSchema content=http://schemas.microsoft.com/intellisense/ie5>"}) {
        service.failOnce("/paper.docx", Failure::answer(Response{200, page, "application/msword"}));
        EXPECT_FALSE(download()) << page;
        EXPECT_FALSE(QFile::exists(path));
    }
    EXPECT_TRUE(download());
}

TEST_F(FileDownloadTest, APaperMayBeAPageOrXmlOfWord)
{
    for (const char *paper : {R"(<html xmlns:o="urn:schemas-microsoft-com:office:office"><p>1 + 1 =</p></html>)",
                              "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n<?mso-application "
                              "progid=\"Word.Document\"?>"
                              "<w:wordDocument xmlns:w=\"http://schemas.microsoft.com/office/word/2003/wordml\"/>"}) {
        service.failOnce("/paper.docx", Failure::answer(Response{200, paper, "application/msword"}));
        EXPECT_TRUE(download());
        EXPECT_EQ(saved(), paper);
    }
}

TEST_F(FileDownloadTest, TakesWebAddressesOnly)
{
    for (const char *address : {"", "file:///etc/hostname", "paper.docx", "ftp://127.0.0.1/paper.docx"})
        EXPECT_FALSE(download(address)) << address;
    EXPECT_FALSE(QFile::exists(path));
}

TEST_F(FileDownloadTest, AsksInTheClearOnlyWhereThatIsAllowed)
{
    const QString allowed = configuration::text("plainHttpHosts");
    configuration::set("plainHttpHosts", "");
    EXPECT_FALSE(download()); // the local service speaks no TLS
    EXPECT_TRUE(service.requests("/paper.docx").isEmpty());
    configuration::set("plainHttpHosts", allowed);
}

TEST_F(FileDownloadTest, OneFileIsNotWrittenByTwoAtOnce)
{
    QObject owner;
    auto *first = new FileDownload(QUrl(service.address() + "/paper.docx"), path, &owner);
    QSignalSpy finished(first, &FileDownload::finished);
    EXPECT_FALSE(download());
    EXPECT_TRUE(waitFor([&] { return !finished.isEmpty(); }));
    EXPECT_TRUE(saved() == document);
}

}
