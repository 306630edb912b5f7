/*
 * Runs the diagnosis reports against a local server: logs are packed into a zip, uploaded, and
 * then announced to the web interface. The fixture points the stored addresses at the server and
 * leaves one log in an otherwise empty folder. The diagnosis object and the settings are shared by
 * the whole process, so the tests set what they depend on. Results arrive as signals through the
 * event loop, while the files are watched by polling.
 */
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/ui/diagnosis/BKDiagnosisInfo.h"
#include "classroom/ui/diagnosis/FileUtil.h"
#include "platform/base/Folders.h"
#include "platform/base/UserDefaults.h"
#include "service/classroom/ClassroomServer.h"
#include "tests/classroom/ui/diagnosis/diagnosisFolder.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QRandomGenerator>
#include <QSignalSpy>

using service::classroom::WebAnswer;
using testing::ElementsAre;
using testing::MatchesRegex;

namespace {

class Diagnosis : public testing::Test
{
protected:
    Diagnosis()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
        CThreadManager::Instance().Initialize();
        // Made here and not with the members, so that it starts after the thread manager; the
        // destructor takes them down in the opposite order.
        server.emplace();
        QDir(folder).removeRecursively();
        kept.set("diagnoseUploadUrl", QString::fromStdString(server->url("/diagnosis")));
        kept.set("WebApiUrl", QString::fromStdString(server->url("/webapi")));
        put("app-1.log", "a line");
    }
    ~Diagnosis() override
    {
        server.reset();
        CThreadManager::Instance().Shutdown();
    }

    static void put(const QString &name, const QByteArray &bytes)
    {
        EXPECT_TRUE(folders::writeFile(FileUtil::getDiagnosisRootFilePath() + '/' + name, bytes));
    }
    bool reports()
    {
        diagnosis.ReportDiagonse();
        // False means a refused report or no signal within 30 seconds. The result is taken out of
        // the spy, so the next call sees only its own.
        return results.wait(30000) && results.takeLast().first().toBool();
    }
    // Only the log that is being written is left, and the rest lies in the newest zip.
    bool hasPacked() const
    {
        return waitFor([&] {
            const bool isPacked = filesOfDiagnosis("*.log").size() == 1; // logs go after their zip has come
            const auto zips = filesOfDiagnosis("*.zip");
            // The names carry their time and come sorted, so the last zip is the latest one.
            return isPacked && !zips.empty() && zips.back() == newest();
        });
    }
    // The setting holds a full path, of which only the file name is wanted here.
    std::string newest() const { return QFileInfo(kept.text("currentUplaodFile")).fileName().toStdString(); }
    std::multimap<std::string, std::string> uploaded() const
    {
        return unpacked(server->uploaded(newest()).value_or(""));
    }

    const QString folder = FileUtil::getDiagnosisRootFilePath();
    UserDefaults &kept = UserDefaults::standard();
    BKDiagnosisInfo &diagnosis = BKDiagnosisInfo::shareInstance();
    QSignalSpy results{&diagnosis, &BKDiagnosisInfo::upLoadResult};
    std::optional<ClassroomServer> server;
};

TEST_F(Diagnosis, UploadsLogsAndReportAndThenTellsTheWebInterface)
{
    kept.set("SiteID", 7);
    kept.set("MyID", "5000000001");
    kept.set("confId", "c\"<1");
    // The name holds the end mark of a CDATA section and a control character, which XML 1.0 does
    // not allow.
    kept.set("userName", "A]]>n\x01n");
    kept.set("userRole", 8);
    kept.remove("userId");
    put("notes.txt", "not a log");
    ASSERT_TRUE(reports());

    const auto files = uploaded();
    ASSERT_THAT(files,
                ElementsAre(testing::Pair("app-1.log", "a line"), testing::Key(MatchesRegex("info-[0-9]{17}.json"))));
    // The map is sorted by name and "app-" comes before "info-", so the last entry is the report.
    const auto &[name, text] = *files.rbegin();
    const QJsonDocument report = QJsonDocument::fromJson(text.c_str());
    EXPECT_EQ(text.find('\n'), text.npos);
    // The 17 digits after "info-" must be the very time that the report states.
    EXPECT_EQ(report["timeStr"].toString().toStdString(), name.substr(5, 17));
    // With userId removed the report has no such entry at all, and JSON keeps the control
    // character.
    EXPECT_EQ(report["user"].toObject(), (QJsonObject{{"name", "A]]>n\x01n"}, {"role", 8}}));
    EXPECT_THAT(filesOfDiagnosis("*.zip"), ElementsAre());
    EXPECT_THAT(filesOfDiagnosis("*.log"), ElementsAre("app-1.log"));

    // The web interface is told only after the result has been signalled, so this has to be waited
    // for.
    ASSERT_TRUE(waitFor([&] { return !server->posted().empty(); }));
    const std::string gap(26, ' ');
    // The expected text splits "]]>" over two CDATA sections, between "]]" and ">", and drops the
    // control character. In attributes the quote and the '<' become entities.
    EXPECT_EQ(server->posted()[0],
              R"(<?xml version="1.0" encoding="UTF-8"?>)" + gap
                  + R"(<clientDiagnosis siteid="7" userid="5000000001" confid="c&quot;&lt;1">)" + gap
                  + "<username><![CDATA[A]]]]><![CDATA[>nn]]></username>" + gap + "<desc><![CDATA[" + newest()
                  + "]]></desc>" + gap + "<file type=\"log\"><![CDATA[" + newest() + "]]></file>" + gap
                  + "</clientDiagnosis>");
}

TEST_F(Diagnosis, KeepsWhatWasNotAcceptedForTheNextTime)
{
    std::string form;
    server->serve("/diagnosis", [&](const auto &request) {
        form = request.body;
        return WebAnswer{"sorry", 500};
    });
    EXPECT_FALSE(reports());
    EXPECT_THAT(filesOfDiagnosis("*.zip"), ElementsAre(newest()));
    server->mend();
    // The first line is the boundary with its leading dashes; the same line parts the fields, and
    // with two more dashes it ends the form.
    const std::string line = form.substr(0, form.find('\r'));
    EXPECT_TRUE(form.starts_with(line + "\r\nContent-Disposition: form-data; name=\"file1\"; filename=\"" + newest()
                                 + "\"\r\nContent-Type: application/octet-stream\r\n\r\nPK"));
    EXPECT_TRUE(form.ends_with("\r\n" + line + "\r\nContent-Disposition: form-data; name=\"value\"\r\n\r\ntest\r\n"
                               + line + "\r\nContent-Disposition: form-data; name=\"Upload\"\r\n\r\nsubmit\r\n" + line
                               + "--\r\n"));

    const QVariant address = kept.value("diagnoseUploadUrl");
    // Without an address nothing can be sent, but the report is still packed, which the count at
    // the end relies on.
    kept.remove("diagnoseUploadUrl");
    EXPECT_FALSE(reports());
    // A failed upload must not be announced to the web interface.
    EXPECT_THAT(server->posted(), ElementsAre());

    kept.set("diagnoseUploadUrl", address);
    ASSERT_TRUE(reports());
    // The log stays in the folder, so each of the three attempts packed it once. The two zips that
    // failed travel inside the last one, where unpacked finds their copies.
    EXPECT_EQ(uploaded().count("app-1.log"), 3u);
}

TEST_F(Diagnosis, DeletesOnlyTheZipThatWasAccepted)
{
    server->serve("/diagnosis", [](const auto &request) {
        // Tells the two uploads apart by size: the second carries 5000 * 4 = 20000 bytes of noise,
        // which do not compress.
        const bool isFirst = request.body.size() < 10000;
        return WebAnswer{"", isFirst ? 200 : 500};
    });
    const auto waitForZipWith = [&](std::size_t bytes) { // without the event loop, so no answer comes meanwhile
        for (QDeadlineTimer limit(30000); !limit.hasExpired(); QThread::msleep(1))
            if (const auto zips = filesOfDiagnosis("*.zip"); zips.size() == 1)
                if (const std::string zip = contentOf(folder + '/' + zips[0].c_str());
                    zip.size() > bytes && zip.find("diagnose-ios") != zip.npos)
                    return;
    };
    diagnosis.ReportDiagonse();
    waitForZipWith(0);
    // A fixed seed gives the same noise in every run.
    std::array<quint32, 5000> noise;
    QRandomGenerator(1).fillRange(noise.data(), noise.size());
    put("app-2.log", QByteArray(reinterpret_cast<const char *>(noise.data()), sizeof noise));
    diagnosis.ReportDiagonse();
    // Asks for a single zip larger than the noise, so it cannot be satisfied by the first one.
    waitForZipWith(sizeof noise);
    ASSERT_TRUE(waitFor([&] { return results.size() == 2; }));
    // One report was accepted and one refused, in whichever order the answers came. The acceptance
    // of the first must not delete the zip of the second, which is the newest by then.
    EXPECT_NE(results[0][0], results[1][0]);
    EXPECT_THAT(filesOfDiagnosis("*.zip"), ElementsAre(newest()));
}

TEST_F(Diagnosis, DeletesNothingThatCouldNotBePacked)
{
    const std::string earlier = "diagnose-ios-" + FileUtil::stamp().toStdString() + ".zip";
    put(earlier.c_str(), "earlier");
    QDir(folder).mkdir("packing"); // in the way of every new zip
    // Declared before the redirection, so that the output comes back however the test ends.
    const KeptOutput output;
    diagnosis.redirectNSlogToDocumentFolder();
    EXPECT_FALSE(reports());
    EXPECT_THAT(filesOfDiagnosis("*.zip"), ElementsAre(earlier));
    // The second log is the one opened by the redirection.
    EXPECT_THAT(filesOfDiagnosis("*.log"), ElementsAre("app-1.log", testing::_));
}

TEST_F(Diagnosis, RedirectsTheOutputAndPacksWhatCameBefore)
{
    const auto zipOf = [](int daysAgo) {
        return "diagnose-ios-" + FileUtil::stamp(QDateTime::currentDateTime().addDays(-daysAgo)) + ".zip";
    };
    const QString recent = zipOf(2);
    // Four days are past the limit of three, two days are not, and "odd.zip" has no time in its
    // name and so counts as old.
    for (const QString &name : {zipOf(4), recent, QString("odd.zip")})
        put(name, "");
    {
        const KeptOutput output;
        diagnosis.redirectNSlogToDocumentFolder();
        std::printf("out "); // while the earlier logs may still be on their way
        // stdout is buffered and stderr is not; without the flush the two parts could reach the
        // log in the wrong order.
        std::fflush(stdout);
        std::fprintf(stderr, "and error");
        diagnosis.redirectNSlogToDocumentFolder();
        ASSERT_TRUE(hasPacked());
    }
    std::fputs("This is for the terminal again.\n", stderr);
    const std::string log = "app-" + kept.text("currentDate").toStdString() + ".log";
    // Empty, because the second redirection began a new log and the line above went to the
    // terminal.
    EXPECT_EQ(contentOf(folder + '/' + log.c_str()), "");
    // The unnamed file is the zip of the first redirection, which holds app-1.log.
    ASSERT_THAT(filesOfDiagnosis("*"), ElementsAre(log, recent.toStdString(), testing::_, newest()));
    EXPECT_EQ(unpacked(contentOf(kept.text("currentUplaodFile"))).begin()->second, "out and error");
    // The log, the zip and the folder itself must not be readable by other users.
    for (const std::string &name : {log, newest(), std::string(".")})
        EXPECT_FALSE(QFile::permissions(folder + '/' + name.c_str()) & (QFile::ReadGroup | QFile::ReadOther)) << name;
}

TEST_F(Diagnosis, NeitherTheLogNorWhatWasNotAcceptedGrowsWithoutEnd)
{
    const auto zipOf = [](int hoursAgo) {
        return "diagnose-ios-" + FileUtil::stamp(QDateTime::currentDateTime().addSecs(-3600 * hoursAgo)) + ".zip";
    };
    const QString older = zipOf(2), newer = zipOf(1);
    // Together they are 18 MiB, which is too much to keep; without the older one it is little over
    // 9.
    for (const QString &name : {older, newer})
        put(name, QByteArray(9 << 20, 0));
    {
        const KeptOutput output;
        diagnosis.redirectNSlogToDocumentFolder();
        // 3 MiB are enough to make the log due for packing.
        std::fputs(std::string(3 << 20, 'x').c_str(), stderr);
        QTimer *const watch = diagnosis.findChild<QTimer *>();
        // Fires the timer by hand so that the test need not wait for it; one that is no longer
        // active needs no push.
        if (watch->isActive())
            QMetaObject::invokeMethod(watch, "timeout");
        ASSERT_TRUE(hasPacked());
    }
    EXPECT_EQ(contentOf(folder + '/' + filesOfDiagnosis("*.log")[0].c_str()).size(), 0u);
    EXPECT_THAT(filesOfDiagnosis("*.zip"), ElementsAre(newer.toStdString(), testing::_, newest()));
}

TEST(Retention, EndsAfterThreeDaysToTheSecond)
{
    const QDateTime now({2024, 1, 10}, {12, 0, 0, 900});
    // Three days before now is 12:00:00.900, so this time is earlier by 900 milliseconds. It must
    // still be kept, because only whole seconds count.
    EXPECT_FALSE(FileUtil::isBeforeDays(3, "20240107120000", now));
    EXPECT_TRUE(FileUtil::isBeforeDays(3, "20240107115959", now));
    // A text that is no time counts as expired.
    EXPECT_TRUE(FileUtil::isBeforeDays(3, "soon", now));
}

}
