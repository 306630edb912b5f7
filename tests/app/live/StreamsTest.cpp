#include "app/common/views/KSHCaptureButton.h"
#include "app/live/DefConfig.h"
#include "app/live/PlayViewController.h"
#include "platform/device/StandIns.h"
#include "platform/stream/LivePlayer.h"
#include "platform/stream/LivePublisher.h"
#include "platform/ui/controls/Button.h"
#include "tests/app/live/LiveTest.h"
#include "tests/support/SecureServer.h"
#include "tests/support/SpeakerEar.h"

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QtEndian>

#include <future>

using State = LivePlayer::State;
using namespace std::chrono_literals;

namespace {

// A player without a screen, quick to start and to try again.
struct Viewer {
    explicit Viewer(const QString &address, qint64 patience = 8000)
        : player(address, {.bufferTime = 300, .patience = patience, .retryDelay = 20}, view.inlet())
    {
    }

    bool reaches(State state)
    {
        return waitFor([&] { return player.state() == state; });
    }

    bool shows(QSize size)
    {
        return waitFor([&] { return view.picture().size() == size; });
    }

    // The picture, at once.
    bool movesAt(qint64 position)
    {
        player.seek(position);
        QSet<qint64> pictures;
        return waitFor([&] { return (pictures << view.picture().cacheKey()).size() > 5; })
            && std::abs(player.position() - position) < 4000;
    }

    VideoView view;
    LivePlayer player;
};

QByteArray outputOf(const QString &program, const QString &arguments)
{
    QProcess process;
    process.start(program, ("-v error " + arguments).split(' '));
    EXPECT_TRUE(waitFor([&] { return process.state() == QProcess::NotRunning; }));
    EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
    return process.readAllStandardOutput();
}

// What a decoder makes of all that a stream brings, without a clock.
struct Contents {
    void read(const QString &address, bool afterSeek)
    {
        const auto source = stream::Kit::get()->source(QUrl(address), 8000, {});
        const auto decoder = stream::Kit::get()->decoder();
        const stream::Decoder::Output output{[this](qint64 time, const auto &make) { see(time, make()); },
                                             [this](qint64 time, auto samples) { hear(time, std::ssize(samples)); }};
        if (source->open(false) && (!afterSeek || source->seek(source->read(0)->time)))
            while (const auto packet = source->read(0))
                decoder->decode(*packet, output);
    }

    void see(qint64 time, const QImage &picture)
    {
        size = picture.size();
        pictureTimes.append(time);
    }

    // Only what follows on what was before.
    void hear(qint64 time, qint64 samples)
    {
        soundStart = soundStart.value_or(time);
        lastSound = time;
        if (std::abs(double(time - *soundStart) / 1000 - soundSeconds) < 0.025)
            soundSeconds += double(samples) / stream::playChannels / stream::playRate;
    }

    QSize size;
    QList<qint64> pictureTimes;
    std::optional<qint64> soundStart;
    qint64 lastSound = 0;
    double soundSeconds = 0;
};

QByteArray film(const QString &size, const QString &format, int rate = 44100)
{
    return outputOf("ffmpeg",
                    QString("-f lavfi -i testsrc=s=%1:r=10:d=1 -f lavfi -i sine=r=%3:d=1 -c:v libx264 "
                            "-pix_fmt yuv420p -c:a aac -f %2 -")
                        .arg(size, format, QString::number(rate)));
}

class Streams : public LiveTest
{
protected:
    QString playlistOf(const QStringList &parts, int seconds = 1)
    {
        QString list = QString("#EXTM3U\n#EXT-X-TARGETDURATION:%1\n").arg(seconds);
        for (const QString &part : parts)
            list += QString("#EXTINF:%1,\n").arg(seconds) + part + '\n';
        return served("/list.m3u8", list.toUtf8() + "#EXT-X-ENDLIST\n");
    }

    // Five seconds each.
    QStringList partsInARow(int count)
    {
        QStringList parts;
        for (int begin = 0; begin < 5 * count; begin += 5)
            parts.append(served(QString("/%1.ts").arg(begin),
                                outputOf("ffmpeg",
                                         QString("-f lavfi -i testsrc=s=202x90:r=10:d=5 -g 10 -muxdelay 0 "
                                                 "-output_ts_offset %1 -f mpegts -")
                                             .arg(begin))));
        return parts;
    }

    static Contents contentsOf(const QString &address, bool afterSeek = false)
    {
        Contents contents;
        const auto reading = std::async(std::launch::async, [&] { contents.read(address, afterSeek); });
        EXPECT_TRUE(waitFor([&] { return reading.wait_for(0s) == std::future_status::ready; }));
        return contents;
    }

    bool isOnAir() const { return window.findChild<KSHCaptureButton *>()->isChecked(); }
};

}

TEST_F(Streams, PublisherIsSeenAndHeardByUsAndByOthers)
{
    const SpeakerEar ear;
    configuration::set("microphone", "tone:700");
    startServers();
    openList()->publishLive();
    ASSERT_TRUE(pictureMoves());
    const QString address = service.liveServers().rtmpAddress() + "803";
    EXPECT_EQ(DefConfig::sharedInstance().getPublishUrl(), address);

    Viewer viewer(address); // before the stream is on
    press(text("live.publish"));
    EXPECT_FALSE(isOnAir());
    ASSERT_TRUE(waitFor([&] { return isOnAir(); }));
    savePicture(window, "live-publisher");
    ASSERT_TRUE(viewer.shows({640, 360}));
    const QColor yellow = viewer.view.picture().pixelColor(130, 100);
    EXPECT_TRUE(std::abs(yellow.red() - 192) < 12 && std::abs(yellow.green() - 192) < 12 && yellow.blue() < 12);
    const auto isHeard = [&](int hertz) { return amplitudeOf(hertz, ear.heard(19200), 2 * stream::playRate) > 300; };
    EXPECT_TRUE(waitFor([&] { return isHeard(700); }));
    const QSignalSpy failures(&viewer.player, &LivePlayer::speakerFailed);
    configuration::set("microphone", "tone:900");
    for (const auto kind : {device::Kind::microphone, device::Kind::speaker})
        device::StandIns::unplug(kind);
    EXPECT_TRUE(waitFor([&] { return isHeard(900); }));
    EXPECT_EQ(failures.size(), 1);

    EXPECT_THAT(outputOf("ffprobe",
                         "-analyzeduration 1000000 -fpsprobesize 0 -of csv=p=0 -show_entries "
                         "stream=codec_name,profile,width,height,sample_rate "
                             + address)
                    .simplified()
                    .split(' '),
                testing::UnorderedElementsAre("h264,Main,640,360", "aac,LC,44100"));
    EXPECT_TRUE(Viewer(service.liveServers().hlsAddress() + "803.m3u8").shows({640, 360}));

    press(text("live.publish"));
    EXPECT_TRUE(waitFor([&] { return !isOnAir(); }));
    EXPECT_TRUE(viewer.reaches(State::ended));
}

TEST_F(Streams, SoundMayBeOlderThanTheFirstPicture)
{
    startServers();
    const auto sink = stream::Kit::get()->sink(service.liveServers().rtmpAddress() + "803", {}, {});
    QImage picture(640, 360, QImage::Format_RGB32);
    picture.fill(Qt::gray);
    ASSERT_TRUE(sink->open() && sink->addPicture(200, picture));
    std::vector<std::int16_t> silence(441);
    for (int time = 0; time < 300; time += 10)
        ASSERT_TRUE(sink->addSound(time, silence)) << time;
}

TEST_F(Streams, PublisherTellsOfItsBadDays)
{
    startServers();
    openList()->publishLive();
    ASSERT_TRUE(pictureMoves());
    const auto isLit = [this] { return picture().pixelColor(5, 5).red() > 200; };
    press(text("live.torch"));
    EXPECT_TRUE(waitFor(isLit));
    press(text("live.switchCamera"));
    EXPECT_TRUE(waitFor([this] { return picture().pixelColor(5, 5) == QColor(0, 0, 192); }));
    press(text("live.torch"));
    EXPECT_TRUE(waitFor([this] { return picture().pixelColor(5, 5).red() > 50; }));

    press(text("live.publish"));
    ASSERT_TRUE(waitFor([&] { return isOnAir(); }));
    service.liveServers().nginx.kill();
    EXPECT_TRUE(sees(text("live.publishAborted")));
    ASSERT_TRUE(waitFor([&] { return !isOnAir(); }));
    hints::hide();
    press(text("live.publish"));
    EXPECT_TRUE(sees(text("live.publishFailed")));

    startServers();
    hints::hide();
    press(text("live.publish"));
    ASSERT_TRUE(waitFor([&] { return isOnAir(); }));
    device::StandIns::unplug(device::Kind::camera);
    EXPECT_TRUE(sees(text("camera.lost")));
    EXPECT_TRUE(waitFor([&] { return !isOnAir(); }));
}

TEST_F(Streams, PublishedClassIsListedAndItsEndIsTold)
{
    startServers();
    LivePublisher publisher({}, [](const QImage &) {});
    publisher.startPublishing(configuration::text("livePublishUrl"));
    ASSERT_TRUE(waitFor([&] { return !service.requests("/live/events").isEmpty(); }));
    openList();
    ASSERT_TRUE(tapText("语文直播间"));
    ASSERT_TRUE(pictureMoves());
    publisher.stopPublishing();
    ASSERT_TRUE(sees("直播已结束"));
    savePicture(window, "live-ended");
    tapText("确定");
    EXPECT_TRUE(waitFor([&] { return !window.isLandscape(); }));
}

// Phones only write down which time is to be seen, and keep the rest, as other pictures may need it.
TEST_F(Streams, AFilmThatWasCutBeginsAndEndsWhereItWasCut)
{
    const QString path = home.filePath("a.mp4");
    outputOf("ffmpeg", "-f lavfi -i testsrc=s=160x120:r=10:d=30 -y " + path);
    QByteArray film = folders::readFile(path);
    const std::array<qint32, 2> seen{qToBigEndian(25'000), qToBigEndian(3 * 10'240)}; // how long, and from where on
    film.replace(film.indexOf("elst") + 12, sizeof seen, reinterpret_cast<const char *>(seen.data()), sizeof seen);
    Viewer viewer(served("/a.mp4", film));
    ASSERT_TRUE(viewer.reaches(State::playing));
    EXPECT_TRUE(viewer.movesAt(5000));
    EXPECT_TRUE(viewer.movesAt(0));
    viewer.player.seek(24'500);
    EXPECT_TRUE(viewer.reaches(State::ended));
    EXPECT_NEAR(double(viewer.player.position()), 25'000, 150);
}

// ffmpeg takes the place of an encoder whose line breaks. It comes back with other settings, and its times begin at 0.
TEST_F(Streams, ClassGoesOnAfterTheTeachersLineWasBroken)
{
    startServers();
    QProcess teacher;
    const auto publish = [&](const QString &size, int soundRate) {
        teacher.start("ffmpeg",
                      QString("-v error -re -f lavfi -i testsrc=s=%1:r=15 -f lavfi -i sine=r=%2 -pix_fmt yuv420p -g 15 "
                              "-c:a aac -f flv %3")
                          .arg(size, QString::number(soundRate), configuration::text("livePublishUrl"))
                          .split(' '));
    };
    const auto isSeen = [&](QSize size) { return waitFor([&] { return picture().size() == size; }); };
    const auto hangUp = [&] {
        teacher.kill();
        teacher.waitForFinished();
    };
    publish("320x180", 44100);
    ASSERT_TRUE(waitFor([&] { return !service.requests("/live/events").isEmpty(); }));
    openList();
    ASSERT_TRUE(tapText("语文直播间"));
    ASSERT_TRUE(isSeen({320, 180}));
    hangUp();
    ASSERT_TRUE(sees(text("live.reconnecting")));
    publish("240x180", 22050);
    ASSERT_TRUE(isSeen({240, 180}));
    EXPECT_FALSE(findText("直播已结束")) << "for a short break";
    hangUp();
    ASSERT_TRUE(sees("直播已结束"));
    publish("320x180", 48000);
    ASSERT_TRUE(isSeen({320, 180}));
    EXPECT_TRUE(waitFor([&] { return !findText("直播已结束"); }));
    EXPECT_TRUE(pictureMoves());
    hangUp();
    ASSERT_TRUE(sees("直播已结束"));
    tapText("确定");
    EXPECT_TRUE(waitFor([&] { return !window.isLandscape(); }));
}

TEST_F(Streams, WhoHearsAClassBeforeHeSeesItIsToldThatItsPictureComes)
{
    startServers();
    const QString address = configuration::text("livePublishUrl");
    QProcess teacher;
    teacher.start("ffmpeg",
                  QString("-v error -re -f lavfi -i testsrc=s=320x180:r=15 -f lavfi -i sine -pix_fmt yuv420p -g 900 "
                          "-c:a aac -f flv "
                          + address)
                      .split(' '));
    Viewer early(address);
    ASSERT_TRUE(early.reaches(State::playing));
    Viewer late(address);
    EXPECT_TRUE(late.reaches(State::pictureless));
    teacher.kill();
    teacher.waitForFinished();
}

TEST_F(Streams, PublisherFilmsBehindALockOnlyWhatOthersSee)
{
    startServers();
    std::atomic<int> pictures = 0;
    LivePublisher publisher({}, [&](const QImage &) { ++pictures; });
    const auto isFilming = [&] {
        const int before = pictures;
        return waitFor([&] { return pictures > before; });
    };
    const auto isResting = [&] {
        const int before = pictures;
        QTest::qWait(200);
        return pictures == before;
    };
    publisher.startPreview(true);
    EXPECT_TRUE(isFilming());
    window.showMinimized();
    EXPECT_TRUE(isResting());
    window.showNormal();
    EXPECT_TRUE(isFilming());

    publisher.startPublishing(configuration::text("livePublishUrl"));
    window.showMinimized();
    EXPECT_TRUE(isFilming());
    QSignalSpy reported(&publisher, &LivePublisher::reported);
    publisher.stopPublishing();
    ASSERT_TRUE(
        waitFor([&] { return reported.contains(QVariantList{QVariant::fromValue(LivePublisher::Event::closed)}); }));
    EXPECT_TRUE(isResting());
}

TEST_F(Streams, SizeAndSoundMayChangeInMidStream)
{
    Viewer viewer(playlistOf({served("/a.jpg", film("160x120", "mpegts")), // some services call them so
                              served("/b.ts", film("202x90", "mpegts -output_ts_offset 1", 22050))}));
    EXPECT_TRUE(viewer.shows({160, 120}));
    EXPECT_TRUE(viewer.shows({202, 90}));
    EXPECT_TRUE(viewer.reaches(State::ended));
    viewer.player.seek(0);
    EXPECT_TRUE(viewer.shows({160, 120}));
}

TEST_F(Streams, PlaylistsAndRecordingsComeWhole)
{
    const QString playlist = "-f hls -hls_time 2 -hls_list_size 0 ";
    for (const auto &[form, name] : {std::pair<QString, QString>{playlist + "-c:a aac", "a.m3u8"},
                                     {playlist + "-c:a aac -ar 22050 -ac 1", "a.m3u8"},
                                     {playlist + "-c:a libmp3lame", "a.m3u8"},
                                     {playlist + "-c:a aac -ac 6 -hls_time 4 -hls_segment_type fmp4", "a.m3u8"},
                                     {playlist
                                          + "-c:a aac -var_stream_map v:0,agroup:a\ta:0,agroup:a "
                                            "-master_pl_name all.m3u8",
                                      "all.m3u8"},
                                     {"-f mpegts -c:a aac", "a.ts"}}) {
        SCOPED_TRACE(form.toStdString());
        const QTemporaryDir folder;
        outputOf("ffmpeg",
                 "-f lavfi -i testsrc=s=180x144:r=10:d=6 -f lavfi -i sine=r=48000:d=6 -pix_fmt yuv420p -g 20 "
                 "-aspect 16:9 "
                     + form + ' ' + folder.filePath(name == "all.m3u8" ? "%v.m3u8" : name));
        for (const QString &part : QDir(folder.path()).entryList(QDir::Files))
            served('/' + part, folders::readFile(folder.filePath(part)));
        const Contents contents = contentsOf(service.address() + '/' + name);
        EXPECT_NEAR(contents.soundSeconds, 6, 0.1);
        EXPECT_EQ(contents.pictureTimes.size(), 60);
        EXPECT_EQ(contents.size, QSize(256, 144)) << "its pixels are not square";
    }
}

// Eight seconds of pictures come first, and then their sound.
TEST_F(Streams, SoundIsHeardWithPicturesThatComeSecondsBeforeIt)
{
    const QTemporaryDir folder;
    outputOf("ffmpeg",
             "-f lavfi -i testsrc=s=160x120:r=10:d=8 -f lavfi -i sine=700:r=48000:d=8 -pix_fmt yuv420p -g 80 "
             "-f hls -hls_time 8 -hls_segment_type fmp4 "
                 + folder.filePath("a.m3u8"));
    for (const QString &part : QDir(folder.path()).entryList(QDir::Files))
        served('/' + part, folders::readFile(folder.filePath(part)));
    const QByteArray recording = folders::readFile(folder.filePath("a.m3u8"));
    for (const QByteArray &list : {recording, QByteArray(recording).replace("#EXT-X-ENDLIST", "")}) {
        const SpeakerEar ear;
        const Viewer viewer(served("/a.m3u8", list));
        EXPECT_TRUE(waitFor([&] { return ear.hears(700, 2 * stream::playRate); }));
        EXPECT_LT(viewer.player.position(), 4000) << list.toStdString();
    }
}

TEST_F(Streams, RecordingGoesOnWhereTheTeachersLineWasBroken)
{
    const QString part = served("/a.ts", outputOf("ffmpeg", "-f lavfi -i testsrc=s=160x120:r=10:d=5 -f mpegts -"));
    const QList<qint64> times = contentsOf(playlistOf({part, part})).pictureTimes;
    ASSERT_EQ(times.size(), 100);
    EXPECT_NEAR(double(times.last() - times.first()), 9900, 200) << "its times begin anew";

    const QString later =
        served("/b.ts",
               outputOf("ffmpeg",
                        "-itsoffset 0.5 -f lavfi -i testsrc=s=160x120:r=10:d=8 -f lavfi -i sine=d=8 -af "
                        "aselect=not(between(t\\,1\\,7)) -output_ts_offset 99 -f mpegts -"));
    const Contents contents = contentsOf(playlistOf({part, later, later}));
    EXPECT_NEAR(double(contents.pictureTimes.last() - contents.pictureTimes.first()), 20'900, 500)
        << "his clock ran on";
    EXPECT_NEAR(double(contents.lastSound), double(contents.pictureTimes.last()), 500) << "his sound paused";

    const QStringList spoken{served("/c.ts", film("160x120", "mpegts")),
                             served("/d.ts", film("160x120", "mpegts -output_ts_offset 25"))};
    EXPECT_LT(contentsOf(playlistOf(spoken, 30)).lastSound, 5000) << "his clock ran on in a long class";

    Viewer viewer(playlistOf({part, part, part, part}, 5));
    ASSERT_TRUE(viewer.reaches(State::playing));
    viewer.player.seek(16000);
    EXPECT_TRUE(waitFor([&] { return viewer.player.position() > 16200; })) << "no time there is as late as that";

    QStringList parts = partsInARow(5);
    parts.prepend(parts.first());
    Viewer late(playlistOf(parts, 5));
    ASSERT_TRUE(late.reaches(State::playing));
    late.player.seek(26500);
    EXPECT_TRUE(waitFor([&] { return late.player.position() > 26700; })) << "the times that a seek finds end at 25000";
    late.player.seek(23500);
    EXPECT_TRUE(late.reaches(State::ended));
}

TEST_F(Streams, SlidesOfARecordingStayForTheirTime)
{
    for (const QString sound : {"", "-f lavfi -i sine=d=210 "}) {
        const QTemporaryDir folder;
        outputOf("ffmpeg",
                 "-f lavfi -i testsrc=s=160x120:r=1/70:d=210 " + sound + "-g 1 -f hls -hls_list_size 0 "
                     + folder.filePath("a.m3u8"));
        for (const QString &part : QDir(folder.path()).entryList(QDir::Files))
            served('/' + part, folders::readFile(folder.filePath(part)));
        const Contents contents = contentsOf(service.address() + "/a.m3u8", true);
        ASSERT_FALSE(contents.pictureTimes.isEmpty());
        EXPECT_GT(std::max(contents.pictureTimes.last(), contents.lastSound), 140'000) << sound.toStdString();
    }
}

TEST_F(Streams, SeekIsNotRepeatedForeverWhereTheLibraryFindsNothingInTime)
{
    const QString part = served("/a.ts", outputOf("ffmpeg", "-f lavfi -i testsrc=s=160x120:r=10:d=5 -f mpegts -"));
    service.fail("/late.ts", service::Failure::silence());
    Viewer viewer(playlistOf({part, part, part, part, part, service.address() + "/late.ts"}, 5), 500);
    ASSERT_TRUE(viewer.reaches(State::playing));
    viewer.player.seek(16500);
    EXPECT_TRUE(waitFor([&] { return viewer.player.position() > 16700; }));
}

TEST_F(Streams, RecordingIsNotFetchedFromItsStartWhenTheLineBreaksInASeek)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.mp4");
    outputOf("ffmpeg", "-f lavfi -i testsrc=s=202x90:r=10:d=30,noise=alls=60:allf=t -g 10 -movflags faststart " + path);
    const QString address = served("/a.mp4", folders::readFile(path));
    for (const auto &failure : {service::Failure::silence(), service::Failure::cut(), service::Failure::status(503)}) {
        Viewer viewer(address, 1500);
        ASSERT_TRUE(viewer.reaches(State::playing));
        viewer.player.seek(12000);
        ASSERT_TRUE(waitFor([&] { return viewer.player.position() > 12200; }));
        for (const qint64 position : {8000, 4000}) { // back, or the library may just read on to there
            service.failOnce("/a.mp4", failure);
            viewer.player.seek(position);
            EXPECT_TRUE(waitFor([&] { return viewer.player.position() > position + 200; }));
            EXPECT_NE(service.requests("/a.mp4").last().headers["range"], "bytes=0-");
        }
    }
}

TEST_F(Streams, SeekInAnFlvRecordingBringsItsPictureAtOnce)
{
    const QString path = home.filePath("a.flv");
    outputOf("ffmpeg", "-f lavfi -i testsrc=s=160x120:r=10:d=20 -f lavfi -i sine=d=20 -c:v libx264 -y " + path);
    Viewer viewer(served("/a.flv", folders::readFile(path)));
    ASSERT_TRUE(viewer.reaches(State::playing));
    EXPECT_TRUE(viewer.movesAt(9000));
}

TEST_F(Streams, SeekInAPlaylistFetchesNoMoreThanItNeeds)
{
    for (const auto &[form, openings] :
         {std::pair{"-hls_segment_type fmp4 ", 2}, {"-c:v libx265 ", 1}, {"-vn ", 1}}) { // sound alone, too
        SCOPED_TRACE(form);
        const QTemporaryDir folder;
        outputOf(
            "ffmpeg",
            "-f lavfi -i testsrc=s=202x90:r=10:d=50 -f lavfi -i sine=d=50 -g 40 -f hls -hls_time 4 -hls_list_size 0 "
                + (form + folder.filePath("a.m3u8")));
        for (const QString &part : QDir(folder.path()).entryList(QDir::Files))
            served('/' + part, folders::readFile(folder.filePath(part)));
        service.forgetRequests();
        Viewer viewer(service.address() + "/a.m3u8");
        ASSERT_TRUE(viewer.reaches(State::playing));
        viewer.player.seek(25000);
        EXPECT_TRUE(waitFor([&] { return viewer.player.position() > 25200; }));
        EXPECT_EQ(service.requests("/a.m3u8").size(), openings) << "MP4 parts are read from their start";
        EXPECT_TRUE(service.requests("/a11.m4s").isEmpty() && service.requests("/a11.ts").isEmpty());
    }
}

TEST_F(Streams, RecordingMayTakeLongerToBeginThanItsServerMayBeSilent)
{
    const QString path = folders::temporary() + "/a.mp4";
    outputOf("ffmpeg", "-f lavfi -i testsrc=s=202x90:r=10:d=10 -movflags faststart " + path);
    const QByteArray film = folders::readFile(path);
    const qsizetype start = film.indexOf("mdat"); // what comes before tells where all is
    QTcpServer slow;
    ASSERT_TRUE(slow.listen(QHostAddress::LocalHost));
    QObject::connect(&slow, &QTcpServer::newConnection, &slow, [&] {
        QTcpSocket *viewer = slow.nextPendingConnection();
        viewer->write("HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(film.size()) + "\r\n\r\n");
        auto *pace = new QTimer(viewer);
        QObject::connect(pace, &QTimer::timeout, viewer, [&film, start, viewer, sent = qsizetype(0)]() mutable {
            const QByteArray piece = film.mid(sent, sent < start ? start / 25 : -1);
            sent += piece.size();
            viewer->write(piece);
        });
        QObject::connect(viewer, &QTcpSocket::disconnected, pace, &QTimer::stop);
        pace->start(100);
    });
    Viewer viewer(QString("http://127.0.0.1:%1/a.mp4").arg(slow.serverPort()), 1500);
    EXPECT_TRUE(viewer.reaches(State::playing));
}

TEST_F(Streams, ServerThatOnlyGivesSignsOfLifeHasNoStreamYet)
{
    QTcpServer idle;
    ASSERT_TRUE(idle.listen(QHostAddress::LocalHost));
    QObject::connect(&idle, &QTcpServer::newConnection, &idle, [&] {
        QTcpSocket *viewer = idle.nextPendingConnection();
        viewer->write("HTTP/1.1 200 OK\r\n\r\n");
        auto *pace = new QTimer(viewer);
        QObject::connect(pace, &QTimer::timeout, viewer, [viewer] { viewer->write("F"); });
        QObject::connect(viewer, &QTcpSocket::disconnected, pace, &QTimer::stop);
        pace->start(100);
    });
    Viewer viewer(QString("http://127.0.0.1:%1/803.flv").arg(idle.serverPort()), 500);
    EXPECT_TRUE(viewer.reaches(State::waiting));
}

TEST_F(Streams, WhatHasComeOfARecordingIsPlayedWhileItsLineIsBroken)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.mp4");
    outputOf("ffmpeg", "-f lavfi -i testsrc=s=202x90:r=10:d=16 -g 10 -movflags faststart " + path);
    const QString address = served("/a.mp4", folders::readFile(path));
    service.fail("/a.mp4", service::Failure::status(503));
    service.failOnce("/a.mp4", service::Failure::half());
    Viewer viewer(address);
    EXPECT_TRUE(waitFor([&] { return viewer.player.position() > 6000; }));
}

TEST_F(Streams, RecordingWhosePartsAreMissingHasNotEndedNorIsItFetchedFromItsStart)
{
    const QString missing = service.address() + "/missing.ts";
    Viewer viewer(playlistOf(partsInARow(7) + QStringList{missing, missing}, 5));
    ASSERT_TRUE(viewer.reaches(State::playing));
    viewer.player.seek(35500);
    ASSERT_TRUE(waitFor([&] { return !service.requests("/missing.ts").isEmpty(); }));
    service.forgetRequests();
    EXPECT_TRUE(waitFor([&] { return service.requests("/list.m3u8").size() > 3; }));
    EXPECT_EQ(service.requests("/15.ts").size(), 0);
    EXPECT_NE(viewer.player.state(), State::ended);
}

TEST_F(Streams, RecordingThatIsShorterThanItSaysEnds)
{
    Viewer viewer(playlistOf({served("/a.ts", film("160x120", "mpegts"))}, 9));
    EXPECT_TRUE(viewer.reaches(State::ended));
    service.forgetRequests();
    viewer.player.seek(5000);
    EXPECT_TRUE(viewer.reaches(State::ended));
    EXPECT_EQ(service.requests("/list.m3u8").size(), 3) << "there, from the start, and there again";
}

TEST_F(Streams, RecordingWhoseLineWasBrokenForLongHasNotEnded)
{
    const QString list =
        playlistOf({served("/a.ts", outputOf("ffmpeg", "-f lavfi -i testsrc=s=202x90:r=10:d=9 -g 10 -f mpegts -"))}, 9);
    service.fail("/a.ts", service::Failure::status(503));
    service.failOnce("/a.ts", service::Failure::half());
    Viewer viewer(list);
    EXPECT_TRUE(waitFor([&] { return service.requests("/list.m3u8").size() > 1; }));
    service.mend();
    EXPECT_TRUE(waitFor([&] { return viewer.player.position() > 7000; }));
    EXPECT_TRUE(viewer.reaches(State::ended));
}

TEST_F(Streams, OfAPartWhoseLineBreaksOnlyWhatNeverComesIsLost)
{
    const QString list = playlistOf(partsInARow(3), 5);
    service.failOnce("/5.ts", service::Failure::half());
    EXPECT_EQ(contentsOf(list).pictureTimes.size(), 150);
    service.fail("/5.ts", service::Failure::half());
    EXPECT_EQ(contentsOf(list).pictureTimes.last(), 14'900);
}

TEST_F(Streams, StrangersCertificateIsRefusedAlsoWithinAPlaylist)
{
    const SecureServer stranger(identityOf("127.0.0.1"), film("160x120", "mpegts"));
    const QString part = QString("https://127.0.0.1:%1/a.ts").arg(stranger.serverPort());
    for (const QString &address : {part, playlistOf({part})}) {
        Viewer viewer(address);
        EXPECT_TRUE(viewer.reaches(State::waiting));
        EXPECT_TRUE(viewer.view.picture().isNull());
    }
}

TEST_F(Streams, NoAddressReachesTheDisk)
{
    const QString file = folders::temporary() + "/private.ts";
    ASSERT_TRUE(folders::writeFile(file, film("160x120", "mpegts")));
    for (const QString &address : {file, "file://" + file, "concat:" + file, QString("tcp://127.0.0.1:9"), QString()})
        EXPECT_TRUE(Viewer(address).reaches(State::unplayable)) << qPrintable(address);
    for (const QString &part : {"file://" + file, "crypto+file://" + file}) {
        Viewer viewer(playlistOf({part}));
        EXPECT_TRUE(viewer.reaches(State::waiting));
        EXPECT_TRUE(viewer.view.picture().isNull());
    }
}

TEST_F(Streams, AFilmTooLargeToBeShownSaysSo)
{
    const QByteArray film =
        outputOf("ffmpeg", "-f lavfi -i color=s=4400x2400:r=2:d=1 -preset ultrafast -pix_fmt yuv420p -f flv -");
    EXPECT_TRUE(Viewer(served("/large.flv", film)).reaches(State::unplayable));
}

TEST_F(Streams, GarbageAndSilenceAreOutwaited)
{
    const QByteArray good = film("160x120", "flv");
    QByteArray noise(200000, 0);
    QRandomGenerator random(1);
    std::ranges::generate(noise, [&] { return char(random()); });
    Viewer viewer(served("/class.flv", noise), 300);
    EXPECT_TRUE(viewer.reaches(State::waiting));

    for (const auto &bad : {service::Failure::silence(), service::Failure::answer({200, good.first(13) + noise})}) {
        service.fail("/class.flv", bad);
        service.forgetRequests();
        EXPECT_TRUE(waitFor([&] { return service.requests("/class.flv").size() > 1; }));
    }
    served("/class.flv", good);
    service.mend();
    EXPECT_TRUE(viewer.shows({160, 120}));
}

// The reader of a format holds the last picture back until more comes, or until its wait is ended.
TEST_F(Streams, NothingComesOfASilentClassOnceItsWaitIsOver)
{
    constexpr qint64 patience = 1000;
    served("/a.ts", film("160x120", "mpegts"));
    const QUrl address(served("/class.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\na.ts\n"));
    auto reading = std::async(std::launch::async, [=] {
        const auto source = stream::Kit::get()->source(address, patience, {});
        EXPECT_TRUE(source->open(false));
        for (QElapsedTimer wait;;) {
            wait.start();
            const bool isOver = !source->read(0);
            if (isOver || wait.elapsed() > patience)
                return isOver;
        }
    });
    EXPECT_TRUE(waitFor([&] { return reading.wait_for(0s) == std::future_status::ready; }));
    EXPECT_TRUE(reading.get());
}

TEST_F(Streams, ClassThatWasFetchedAheadHasNotEndedAsSoonAsItRunsOut)
{
    const QString list = "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:5,\n" + partsInARow(1).first() + '\n';
    Viewer viewer(served("/class.m3u8", list.toUtf8()), 1000);
    ASSERT_TRUE(viewer.reaches(State::playing));
    service.fail("/class.m3u8", service::Failure::status(404));
    ASSERT_TRUE(waitFor([&] { return viewer.player.state() != State::playing; }));
    EXPECT_EQ(viewer.player.state(), State::reconnecting);
    EXPECT_TRUE(viewer.reaches(State::ended));
}

TEST_F(Streams, ClassWhosePartsLastLongerThanItsServerMayBeSilentIsShownOnce)
{
    const QStringList parts = partsInARow(2);
    const QString list = "#EXTM3U\n#EXT-X-TARGETDURATION:5\n#EXTINF:5,\n" + parts[0];
    const Viewer viewer(served("/class.m3u8", list.toUtf8()), 4500);
    ASSERT_TRUE(waitFor([&] { return service.requests("/class.m3u8").size() == 2; }));
    served("/class.m3u8", (list + "\n#EXTINF:5,\n" + parts[1]).toUtf8()); // a little late
    EXPECT_TRUE(waitFor([&] { return !service.requests("/5.ts").isEmpty(); }));
    EXPECT_EQ(service.requests("/0.ts").size(), 1);
}

TEST_F(Streams, ClassThatIsOverMayGoOnButIsSeldomAskedForAndNotFetched)
{
    const QStringList parts = partsInARow(2);
    const QByteArray list = "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:5,\n" + parts[0].toUtf8() + '\n';
    Viewer viewer(served("/class.m3u8", list), 1000);
    ASSERT_TRUE(viewer.reaches(State::playing));
    served("/class.m3u8", list + "#EXT-X-ENDLIST\n");
    ASSERT_TRUE(viewer.reaches(State::ended));
    EXPECT_EQ(service.requests("/0.ts").size(), 1);
    service.forgetRequests();
    QTest::qWait(900);
    EXPECT_LE(service.requests("/class.m3u8").size(), 10);
    served("/class.m3u8", list + "#EXTINF:5,\n" + parts[1].toUtf8() + '\n');
    EXPECT_TRUE(viewer.reaches(State::playing));
}

TEST_F(Streams, ServerThatOnlyHangsUpHasEndedTheStream)
{
    const QByteArray film = ::film("160x120", "flv -flvflags no_duration_filesize");
    service.serve("/class.flv", [=](const service::Request &) { return service::Response{200, film, "video/x-flv"}; });
    const QString address = service.address() + "/class.flv";
    service.failOnce("/class.flv", service::Failure::half());
    for (int refusal = 0; refusal < 10; ++refusal)
        service.failOnce("/class.flv", service::Failure::status(404));
    Viewer viewer(address);
    EXPECT_TRUE(viewer.reaches(State::ended));
    EXPECT_EQ(service.requests("/class.flv").size(), 4);
}
