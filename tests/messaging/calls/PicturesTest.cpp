#include "media/conversions.h"
#include "messaging/calls/pictures/CallRecorder.h"
#include "messaging/calls/pictures/VideoPlayer.h"
#include "messaging/calls/pictures/X264Codec.h"
#include "tests/media/specimen.h"
#include "tests/messaging/xmpp/ObservedLink.h"

#include <QProcess>

#include <csignal>

#include <sys/resource.h>

namespace {

using namespace media;

Bytes packet(int sequence, bool marker, const Bytes &payload)
{
    return RtpHeader{.marker = marker, .payloadType = 96, .sequence = std::uint16_t(sequence)}.packetWith(payload);
}

TEST(AccessUnits, AreWholeOrDropped)
{
    struct Packet {
        int sequence;
        bool marker;
        Bytes payload;
    };
    struct Case {
        const char *name;
        std::vector<Packet> packets;
        QByteArray units;
    };
    const Bytes key{0x65, 1}, next{0x41, 2}, start{0x7c, 0x85, 1}, middle{0x7c, 5, 2}, end{0x7c, 0x45, 3};
    Bytes huge(AccessUnitBuilder::largestUnit, 0x65);
    const Case cases[] = {
        {"two slices", {{1, false, key}, {2, true, key}, {3, true, next}}, "000000016501000000016501 000000014102"},
        {"over the wrap", {{65535, false, start}, {0, false, middle}, {1, true, end}}, "0000000165010203"},
        {"no start", {{1, false, middle}, {2, true, end}}, ""},
        {"no middle", {{1, false, start}, {3, true, end}, {4, true, next}}, ""},
        {"a gap",
         {{1, true, key}, {3, true, next}, {4, true, {0x68, 9}}, {5, true, next}, {6, true, key}},
         "000000016501 000000016809 000000016501"},
        {"too large", {{1, true, huge}, {2, true, next}, {3, true, key}}, "000000016501"},
        {"half a header", {{1, true, {0x7c}}, {2, true, {24, 1}}}, ""},
    };
    for (const Case &each : cases) {
        AccessUnitBuilder builder;
        QByteArrayList units;
        for (const Packet &one : each.packets)
            if (const Bytes made = builder.take(*RtpPacket::read(packet(one.sequence, one.marker, one.payload)));
                !made.empty())
                units << QByteArray::fromStdString(std::string(asText(made))).toHex();
        EXPECT_EQ(units.join(' '), each.units) << each.name;
    }
}

TEST(CallEncoder, StepsItsBitrateWithinTheBoundsOfItsWidth)
{
    struct Case {
        int width, from;
        bool up;
        int to;
    };
    for (const auto [width, from, up, to] : {Case{480, 199, true, 298},
                                             {288, 199, true, 200},
                                             {288, 900, true, 900},
                                             {288, 60, false, 50},
                                             {640, 120, false, 100},
                                             {176, 100, true, 100}}) {
        X264Codec codec(width, 352, from, {});
        codec.AdjustBitrate(up);
        EXPECT_EQ(codec.bitrate(), to) << width << ' ' << from;
    }
}

// An encoder whose units go straight to a player.
class CallPictures : public testing::Test
{
protected:
    CallPictures() { player.Start(); }

    void play(X264Codec &codec, int count)
    {
        for (const int last = shown + count; shown < last;) {
            const int before = shown;
            codec.PutYUV(Picture(100, 100));
            ASSERT_TRUE(waitFor([&] { return shown > before; }));
        }
    }

    QTemporaryDir folder;
    CallRecorder recorder;
    std::atomic<int> shown = 0;
    VideoPlayer player{[this](const QImage &) { ++shown; }, recorder};
    int sequence = 0;
    Shared<QString> sent;
    const X264Codec::Send send = [this](ByteSpan unit, bool isLast) {
        sent = sent() + QString::number(h264::typeOf(unit)) + (isLast ? " " : "");
        player.OnRtpPacket(packet(++sequence, isLast || !h264::isSlice(unit), {unit.begin(), unit.end()}));
    };
};

TEST_F(CallPictures, FollowTheirSizeAndAreSaved)
{
    X264Codec small(288, 352, 150, send), large(480, 640, 150, send);
    small.Start();
    play(small, 2);
    EXPECT_THAT(sent().toStdString(), testing::MatchesRegex("785+ 1+ "));
    EXPECT_EQ(player.size(), QSize(288, 352));

    player.TakePicture(folder.filePath("a.jpeg"));
    large.Start();
    play(large, 1);
    EXPECT_EQ(player.size(), QSize(480, 640));
    EXPECT_EQ(QImage(folder.filePath("a.jpeg"), "JPEG").size(), QSize(480, 640));
}

TEST_F(CallPictures, ThatAreDamagedAreNotShown)
{
    Shared<QList<int>> widths;
    VideoPlayer own([&](const QImage &picture) { widths.change([&](auto &all) { all << picture.width(); }); },
                    recorder);
    own.Start();
    int number = 0;
    for (const auto &[width, part] : {std::pair{288, 0.5}, {480, 1.0}}) {
        std::atomic<bool> isSent = false;
        X264Codec codec(width, 352, 150, [&](ByteSpan unit, bool isLast) {
            const bool isPicture = h264::isSlice(unit);
            const ByteSpan rest = isPicture ? unit.first(std::size_t(double(unit.size()) * part)) : unit;
            own.OnRtpPacket(packet(++number, isLast || !isPicture, {rest.begin(), rest.end()}));
            isSent = isSent || isLast;
        });
        codec.Start();
        codec.PutYUV(specimen::film(width, 352, 0));
        ASSERT_TRUE(waitFor([&] { return isSent.load(); }));
    }
    EXPECT_TRUE(waitFor([&] { return widths().contains(480); }));
    EXPECT_FALSE(widths().contains(288));
    own.Stop();
}

TEST_F(CallPictures, OfAnOutrageousSizeAreNotDecoded)
{
    player.TakePicture(folder.filePath("first.jpeg"));
    X264Codec huge(2048, 1152, 150, send), small(288, 352, 150, send);
    huge.Start();
    huge.PutYUV(Picture(100, 100));
    ASSERT_TRUE(waitFor([&] { return sent().endsWith(' '); }));
    huge.Stop();
    small.Start();
    play(small, 1);
    EXPECT_EQ(QImage(folder.filePath("first.jpeg"), "JPEG").size(), QSize(288, 352));
}

TEST_F(CallPictures, AnEncoderThatIsBehindDropsTheOldest)
{
    X264Codec codec(288, 352, 150, send);
    for (int picture = 0; picture < 9; ++picture)
        codec.PutYUV(Picture(288, 352));
    codec.Start();
    ASSERT_TRUE(waitFor([&] { return shown >= 6; }));
    codec.Stop();
    EXPECT_EQ(sent().count(' '), 6);
}

TEST_F(CallPictures, ARecordingBeginsAtAKeyFrameAndIsReadByOthers)
{
    X264Codec codec(288, 352, 150, send);
    codec.Start();
    play(codec, 1);
    ASSERT_TRUE(recorder.VideoStartRecord(folder.path() + '/'));
    EXPECT_FALSE(recorder.VideoStartRecord(folder.path()));
    play(codec, 2);
    codec.AdjustBitrate(true); // the new encoder begins with a key frame
    play(codec, 6);
    const auto [path, error] = recorder.VideoStopRecord();
    EXPECT_FALSE(error);
    EXPECT_THAT(path.mid(folder.path().size()).toStdString(),
                testing::MatchesRegex("/[0-9]{4}(-[0-9]{2}){3}(\\.[0-9]{2}){2}\\.mov"));

    QProcess ffprobe;
    ffprobe.start("ffprobe",
                  {"-v", "error", "-count_frames", "-of", "csv=p=0", "-show_entries",
                   "stream=codec_name,width,height,r_frame_rate,nb_read_frames,sample_rate", path});
    ASSERT_TRUE(ffprobe.waitForFinished());
    EXPECT_EQ(ffprobe.readAllStandardOutput(), "h264,288,352,15/1,6\nmp3,16000,0/0,N/A\n");
    EXPECT_EQ(ffprobe.readAllStandardError(), "");

    ASSERT_TRUE(recorder.VideoStartRecord(folder.path()));
    play(codec, 1);
    EXPECT_EQ(recorder.VideoStopRecord().value, "");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{QFileInfo(path).fileName()});
    EXPECT_FALSE(recorder.VideoStartRecord(folder.filePath("missing")));
}

TEST_F(CallPictures, ARecordingThatTheDiskDidNotTakeIsNoSuccess)
{
    X264Codec codec(288, 352, 150, send);
    codec.Start();
    play(codec, 1);
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit little{500, limit.rlim_max};
    ASSERT_TRUE(recorder.VideoStartRecord(folder.path()));
    setrlimit(RLIMIT_FSIZE, &little);
    codec.AdjustBitrate(true); // the new encoder begins with a key frame
    play(codec, 4);
    const CPOutcome error = recorder.VideoStopRecord().error;
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_TRUE(error);
}

}
