// A lesson in the client's real screens, with the service, its classroom server and the teacher at the far end of a bad
// line:
//
//     bench/line/over-line "delay=40 loss=2" build/release/bench/bench_lesson          how long the student waits
//     bench/line/over-line "delay=40 loss=2" build/release/bench/bench_lesson day      ten minutes with three mishaps
//     bench/line/over-line "rate=1000" build/release/bench/bench_lesson upload         two pages of 1 MB for the others
//
// Both ends read the same clock. Each says a short tone with every second of it, whose pitch tells which one it was, so
// the other end knows how old a sound is. A stroke carries its time in its colour, a picture of the camera in its first
// rows. That camera takes some 400 kbit/s, or as many as MOVES tells.

#include "app/common/VUDFileHelper.h"
#include "app/net/SocketManager.h"
#include "app/shell/AppDelegate.h"
#include "app/shell/CustomViewController.h"
#include "app/tutoring/question/FindTeacherVC.h"
#include "app/tutoring/room/BillingInfoVC.h"
#include "app/tutoring/room/OTORealTimeVC.h"
#include "app/tutoring/room/StatusRunTimingView.h"
#include "app/tutoring/room/TeacherVideo.h"
#include "bench/running.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/media/voice/AudioDeviceModule.h"
#include "classroom/room/routine/IRoutine.h"
#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/facade/BKBroadcastManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/StandIns.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"
#include "service/classroom/ClassroomServer.h"
#include "service/tutoring/Lessons.h"

#include <QApplication>
#include <QJsonDocument>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <cmath>
#include <numbers>
#include <ranges>
#include <set>
#include <thread>

#include <grp.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// The dots are noise that a JPEG can hardly compress, so their number sets the size of a page. The
// number of pages is where the turning starts over from page 0.
constexpr int pageCount = 20, dots = 18'000;
constexpr const char *mobile = "13800000001", *uid = "10001", *roomId = "line", *token = "let-me-in";

// Milliseconds on the steady clock, which both processes of one machine share and which no change
// of the date disturbs. So a time taken at one end can be subtracted from one taken at the other.
double now()
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// How old things were when they arrived, in milliseconds, for both processes.
class Delays
{
public:
    // The ring keeps the last 4096 delays. The writer moves count and the reader moves told, so
    // the reader has to call take() before 4096 more have come in.
    void add(double delay) { delays[count++ % delays.size()] = float(delay); }

    /// Those since the last call, and from then on none.
    std::string take(std::size_t expected = 0)
    {
        std::vector<float> some;
        for (; told < count; ++told)
            some.push_back(delays[told % delays.size()]);
        std::ranges::sort(some);
        // Reads like "10 of 10, 63 to 81 ms": how many came and how many were due, then the median
        // and the largest. With nothing new only the counts are left, as there is no median of
        // none.
        char text[80];
        const std::string of = expected ? " of " + std::to_string(expected) : "";
        std::snprintf(text, sizeof text, "%zu%s", some.size(), of.c_str());
        if (!some.empty())
            std::snprintf(text, sizeof text, "%zu%s, %.0f to %.0f ms", some.size(), of.c_str(), some[some.size() / 2],
                          some.back());
        return text;
    }

private:
    // An atomic count lets one process add while the other reads, without a lock that both would
    // have to share.
    std::atomic<std::size_t> count;
    std::size_t told = 0;
    std::array<float, 0x1000> delays;
};

/// What the two processes tell each other.
struct Shared {
    // The service's settings as JSON. The mapping begins as zeros, so the text is ended by the
    // zero after it, as long as it is shorter than the array.
    std::array<char, 0x4000> configuration;
    // isReady is set once, when the far teacher has published his pages, and learn() waits for it.
    // isAsked is raised by the student's end before a question and lowered by the far end once it
    // has given the lesson a room.
    std::atomic<bool> isReady, isAsked, turnsPages;
    // page is the one the teacher has turned to last. uploaded counts the pages that have reached
    // him from documents other than his own.
    std::atomic<int> page, uploaded;
    // When the page was last turned. It is written before page is, so whoever sees the new number
    // finds its time already here.
    std::atomic<double> turned;
    Delays heardByTeacher, heardByStudent, strokes, pages, pictures;
};

// Mapped while the statics are set up, and so before main() forks. Only thus do both processes
// write to the same memory instead of each to a copy.
Shared &shared = *new (mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Shared;

// The tones differ in the lengths of their waves, in samples, and repeat after as many seconds as there are.
constexpr int tones = 12, shortestWave = 16, step = 4;
// In milliseconds. The rest of the second is silent, and Ear needs more than 300 ms of that
// silence to know where the next tone begins.
constexpr double toneLength = 120;

// The sample that is due at a moment of the shared clock. At 5030 ms it is second 5, 30 ms into
// the tone, with a wave of 16 + 4 * 5 = 36 samples. From 5120 ms to 6000 ms it is 0.
std::int16_t toneAt(double time)
{
    const double second = std::floor(time / 1000), since = time - second * 1000;
    const double wave = shortestWave + step * std::fmod(second, tones);
    return since < toneLength ? std::int16_t(8000 * std::sin(2 * std::numbers::pi * since * voiceRate / 1000 / wave))
                              : 0;
}

/// Tells how old each tone is that it hears.
class Ear
{
public:
    explicit Ear(Delays &delays) : delays(delays) {}

    // The samples of a piece arrive together but are heard one after another, so each gets a time
    // 1000 / voiceRate ms after the one before it.
    void hear(std::span<const std::int16_t> piece)
    {
        for (double time = now(); const int value : piece)
            hear(value, time += 1000.0 / voiceRate);
    }

private:
    // began is 0 while no tone is being followed. waves has the samples from each rise above zero
    // to the next.
    struct Tone {
        double began = 0;
        std::vector<int> waves{};
    };

    // A wave ends where a loud sample above zero follows a loud one below it. Quiet samples in
    // between are skipped, so noise around zero makes no waves of its own. The first length of a
    // tone also contains the silence before it, which the median in judge() ignores.
    void hear(int value, double time)
    {
        ++wave;
        if (std::abs(value) > 1500) {
            if (time - lastLoud > 300)
                tone = {.began = time};
            lastLoud = time;
            if (std::exchange(isBelow, value < 0) && value > 0)
                tone.waves.push_back(std::exchange(wave, 0));
        }
        // The tone is judged by the first sample after its 120 ms, even a silent one. Taking it
        // away sets began to 0, so what still sounds of it is not judged again.
        if (tone.began > 0 && time - tone.began > toneLength)
            judge(std::exchange(tone, {}));
    }

    // What got lost makes some of the waves longer, but not the one in the middle, unless it was half of the tone.
    void judge(Tone heard)
    {
        std::ranges::sort(heard.waves);
        const int middle = heard.waves.empty() ? 0 : heard.waves[heard.waves.size() / 2];
        const auto whole = std::ranges::count_if(heard.waves, [=](int each) { return std::abs(each - middle) < 2; });
        // Waves within one sample of the middle must add up to at least half the tone, or it is
        // dropped and counts as lost. At 16,000 samples a second that is 960 samples: with waves
        // of 36, 27 suffice and 26 do not.
        if (double(whole) * middle < toneLength * voiceRate / 1000 / 2)
            return;
        // Rounding forgives a wave that is a sample off: 35, 36 and 37 all give 5.
        const double second = std::round(double(middle - shortestWave) / step);
        // The tone tells its second only modulo 12, so the delay is known modulo 12 s. A tone of
        // second 5 that began at 101.15 s gives 96.15, and modulo 12 that is 0.15, or 150 ms. One
        // that took 12.15 s would look the same.
        delays.add(std::fmod(heard.began / 1000 - second, tones) * 1000);
    }

    Delays &delays;
    Tone tone;
    // Samples since the last rise above zero, counted through silence as well.
    int wave = 0;
    bool isBelow = false;
    double lastLoud = 0;
};

/// Runs every 10 ms on a thread of its own, as the pieces of a sound device do.
class Pieces
{
public:
    explicit Pieces(std::function<void(double time)> work)
        : thread([work = std::move(work)](const std::stop_token &stop) {
              // Each moment is reckoned from the one before it, not from the end of the work, so
              // delays do not add up. After a stall the missed pieces follow at once. The work is
              // told the planned time, not the actual one.
              for (auto next = std::chrono::steady_clock::now(); !stop.stop_requested(); next += 10ms) {
                  std::this_thread::sleep_until(next);
                  work(std::chrono::duration<double, std::milli>(next.time_since_epoch()).count());
              }
          })
    {
    }

private:
    // Destroying it asks the thread to stop and waits for it, so after a reset() of the optional
    // around it the work no longer runs.
    std::jthread thread;
};

// A microphone that says the tones. Both ends install it, each in its own process, so the same
// code serves for either direction.
struct Mouth : IIOSAudioEngine {
    bool StartSend() override
    {
        // The sink is copied here, so it must have been set before sending starts. A second start
        // first ends the thread of the one before.
        pieces.emplace([sink = engineSink](double time) {
            std::array<std::int16_t, voicePiece> piece;
            // A piece starts 10 ms before its time, as a real microphone hands sound over only
            // after it was said. That wait is part of the delay that is measured.
            for (std::size_t index = 0; index < piece.size(); ++index)
                piece[index] = toneAt(time - 10 + double(index) * 1000 / voiceRate);
            sink->OnRecordData(piece, true);
        });
        return true;
    }
    void PauseSend() override { StopSend(); }
    void StopSend() override { pieces.reset(); }

    std::optional<Pieces> pieces;
};

// A loudspeaker that has the classroom mix what the teacher would hear, and passes it to an Ear
// instead of playing it.
struct TeachersEar : ExternAudioDeviceModuleImpl {
    std::vector<DeviceInfo> PlayoutDevices() override { return {{"Ear", "ear"}}; }
    bool StartPlayout(AudioTransport &transport) override
    {
        pieces.emplace([this, &transport](double) {
            // The piece starts as silence, so the ear hears nothing old if the transport leaves it
            // as it is. The transport is kept by reference and has to live until StopPlayout().
            std::array<std::int16_t, voicePiece> piece{};
            transport.NeedMorePlayData(piece);
            ear.hear(piece);
        });
        return true;
    }
    void StopPlayout() override { pieces.reset(); }

    Ear ear{shared.heardByTeacher};
    // Declared after the ear so that it is destroyed first, and the thread is gone before the ear
    // it uses.
    std::optional<Pieces> pieces;
};

// What the camera sees: the lower bits of the time, as squares of black and white, and much that moves.
constexpr int square = 8, bits = 24;

// I420 has a plane of brightness and then two of colour with a quarter of its size each, hence 3 /
// 2. At 128 the colour planes are grey. The picture must be at least 192 pixels wide for the 24
// squares.
media::Bytes pictureAt(double time, int width, int height, int movingSquares)
{
    auto &random = *QRandomGenerator::global();
    media::Bytes picture(std::size_t(width * height * 3 / 2), 128);
    const auto fill = [&](int column, int row, const auto &value) {
        for (int line = 0; line < square; ++line)
            std::generate_n(picture.begin() + (row * square + line) * width + column * square, square, value);
    };
    // The lowest bit is on the left: a time of 5 has squares 0 and 2 light. 224 and 32 are far
    // enough apart to survive the compression.
    for (int bit = 0; bit < bits; ++bit)
        fill(bit, 0, [&] { return std::uint32_t(time) >> bit & 1 ? 224 : 32; });
    // Noise is what costs bits, so the number of squares sets the rate of the video. They start at
    // the second row below the time, which leaves an untouched row between them and the bits.
    for (; movingSquares > 0; --movingSquares)
        fill(random.bounded(width / square), random.bounded(2, height / square), [&] { return random.bounded(256); });
    return picture;
}

// Reads back what pictureAt() wrote. It looks at the middle of each square, where blurred edges
// matter least, and expects the picture in its original size.
std::uint32_t timeIn(const QImage &picture)
{
    std::uint32_t time = 0;
    for (int bit = 0; bit < bits; ++bit)
        time |= std::uint32_t(qGray(picture.pixel(bit * square + square / 2, square / 2)) > 128) << bit;
    return time;
}

/// A picture whose JPEG file has some 200 KB.
QImage scan()
{
    // The same 800 by 600 that publish() announces for each page.
    QImage paper(800, 600, QImage::Format_Grayscale8);
    paper.fill(Qt::white);
    for (int dot = 0; dot < dots; ++dot)
        paper.setPixel(QRandomGenerator::global()->bounded(800), QRandomGenerator::global()->bounded(600), 0);
    return paper;
}

/// Shows his camera, speaks, listens, draws five strokes a second, and turns the page every ten seconds if he is to.
class Teacher : IRoomEvent, IDocEvent, IAudioEvent, IVideoEvent
{
public:
    explicit Teacher(const std::string &ini)
    {
        // The factories and the event receivers are set before the launch, so the classroom finds
        // them from its first step. The timer may start earlier, as it does not fire until the
        // event loop runs.
        IIOSAudioEngine::factory = [] { return std::make_unique<Mouth>(); };
        AudioDeviceModule::factory = [] { return std::make_unique<TeachersEar>(); };
        routine.SetRoomEvent(this);
        routine.SetDocEvent(this);
        routine.SetAudioEvent(this);
        routine.SetVideoEvent(this);
        heart.callOnTimeout([this] { beat(); });
        heart.start(20ms);
        if (!routine.LaunchWithINI(ini))
            qFatal("The teacher cannot launch.");
    }
    ~Teacher() { RoutineRelease(); }

private:
    // Each step waits for the answer to the one before: connected, then joined, then the lesson
    // started. Sound and video are joined separately, and the camera is made active only after it
    // has opened.
    void OnRoomConnect(bool) override { routine.RoomJoin(); }
    void OnRoomJoinConfirm(int, UserId, bool) override { routine.RoomPublish(STATE_STARTED); }
    // The teacher's own arrival is reported here too and must not replace the student.
    void OnUserJoin(const UserInfo &user) override { student = user.userId == own() ? student : user.userId; }
    void OnUserLeave(UserId) override { student.reset(); }
    void OnAudioJoinConfirm(bool) override
    {
        routine.AudioOpenSpeaker();
        routine.AudioOpenMic();
    }

    void OnVideoJoinConfirm(bool) override { routine.VideoOpenCamera(); }
    void OnCameraOpened() override { routine.VideoActive(own(), true); }
    int GetCaptureDeviceCount() override { return 1; }
    bool GetCaptureDeviceName(int index, std::string &name, std::string &unique) override
    {
        name = unique = "Camera";
        return index == 0;
    }
    bool StartCaptureVideo(IVideoDataSink &sink, const std::string &, int width, int height, int rate) override
    {
        // Takes away the work of an earlier start, which would otherwise go on feeding its own
        // sink beside the new one.
        camera.disconnect();
        camera.callOnTimeout([=, &sink, moves = qEnvironmentVariable("MOVES", "50").toInt()] {
            sink.OnVideoData({.width = width, .height = height, .format = VIDEO_FORMAT_I420},
                             pictureAt(now(), width, height, moves));
        });
        // A rate of 15 gives 66 ms between pictures, and a rate of 0 is treated as 1 instead of
        // dividing by it.
        camera.start(1000 / std::max(rate, 1));
        return true;
    }
    void StopCaptureVideo() override { camera.stop(); }

    void OnDocJoinConfirm(bool) override { mayPublish = true; }
    // Pages of his own document are not counted. While he has none, the empty optional differs
    // from each number.
    void OnDocPageReady(std::uint32_t docID, const RtPage &) override { shared.uploaded += docID != document; }

    void publish()
    {
        const RtDocument *const opened = routine.DocOpen("scans"); // null until the server has given it a number
        if (!opened)
            return;
        document = opened->docID;
        const std::string page = jpegOf(scan(), 85).toStdString();
        // All the pages carry the same picture, made and compressed once.
        for (int number = 0; number < pageCount; ++number)
            routine.DocTranslateData(*document, std::uint32_t(number), 800, 600, 24, {}, {}, {}, {}, page);
        routine.DocTranslateEnd(*document, true);
        routine.DocGotoPage(*document, 0, true);
        std::printf("A page has %zu KB.\n", page.size() / 1000);
        // Set last, since the student's end starts as soon as it sees this and then expects a room
        // full of pages.
        shared.isReady = true;
    }

    // Every 20 ms, and the classroom moves on by it. The beats are counted only while there is a
    // student and a document, so the lesson's schedule starts when he comes: 10 beats are 200 ms,
    // 250 are 5 s and 500 are 10 s.
    void beat()
    {
        RoutineHeartBeat();
        if (mayPublish && !document)
            publish();
        if (!student || !document)
            return;
        const UserInfo *const user = routine.UserQueryById(*student);
        // Asked again every five seconds until the microphone is open, so one lost request does
        // not leave the student silent.
        if (user && !(user->status & STATUS_MIC_OPEN) && (user->status & STATUS_MIC_AVAILABLE) && beats % 250 == 0)
            routine.RoomActivateUserMic(*student);
        if (shared.turnsPages && beats % 500 == 0) {
            shared.turned = now();
            routine.DocGotoPage(*document, std::uint32_t(shared.page = (shared.page + 1) % pageCount), true);
        }
        if (++beats % 10 == 0)
            draw();
    }

    void draw() const
    {
        RtAnnoFreepen stroke;
        // The colour has room for 24 bits of the time, which come round after some 4.6 hours.
        // Student::look() takes the difference modulo the same 24 bits.
        stroke.color = std::uint32_t(now()) & 0xFFFFFF;
        stroke.lineSize = 4;
        for (int point = 0; point < 10; ++point)
            stroke.points.push_back({beats % 700 + point * 10, 100 + beats / 70 % 400 + point % 2 * 10});
        routine.DocAddAnno(*document, std::uint32_t(shared.page), stroke);
    }

    UserId own() const { return routine.UserQueryMyInfo().userId; }

    IRoutine &routine = *RoutineInstance();
    std::optional<UserId> student;
    std::optional<std::uint32_t> document;
    bool mayPublish = false;
    int beats = 0;
    QTimer heart, camera;
};

/// The far end.
int teach(int &argc, char **argv)
{
    // The kernel kills this process when the other one ends, even by qFatal(), so no service is
    // left running.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // Done before the service starts, so whatever the far end opens is opened under this group.
    // Without a line nothing changes and no privilege is needed.
    if (std::getenv("LINE_UP") && (setgroups(0, nullptr) != 0 || setgid(2000) != 0))
        return 1;
    QCoreApplication application(argc, argv);
    const QTemporaryDir state;
    LocalService service(0, state.path());
    if (const auto failure = service.startClassroom())
        qFatal("%s", qPrintable(*failure));
    QDir(state.path()).mkpath("files");
    // The photo that Student::ask() names in its question.
    scan().save(state.filePath("files/question.jpg"));

    QJsonObject configuration = service.clientConfiguration();
    configuration["token"] = service.signIn(mobile);
    const std::string password = configuration::defaults()["tutoringRoomPassword"].toString().toStdString();
    // The room has to be open before anyone is invited to it. Its number and watchword return when
    // the lesson is sent there below.
    service.classroomServer().open({.id = roomId, .number = "12345678", .watchword = token, .loginPassword = password});
    const std::string publisher = service.classroomServer().invite(roomId, {20002, "李老师", 3}).ini;
    configuration["publisher"] = QString::fromStdString(publisher);
    const QByteArray text = QJsonDocument(configuration).toJson(QJsonDocument::Compact);
    // Written before the teacher exists, and it is he who sets isReady, so the other end cannot
    // read it half done.
    std::ranges::copy(text, shared.configuration.begin());
    const Teacher teacher(service.classroomServer().invite(roomId, {20001, "王老师", 3}).ini);

    QTimer watch;
    // The wish comes from another process and so has to be polled for. The flag stays up until the
    // student's lesson is there and seeking, and each tick tries again. Then the lesson gets the
    // room where the far teacher waits.
    watch.callOnTimeout([&] {
        if (!shared.isAsked)
            return;
        service.withLessons([&](service::Lessons &lessons) {
            lessons.school.isTeacherBusy = true;
            if (service::Lesson *lesson = lessons.of(uid); lesson && lesson->isSeeking()) {
                lesson->openRoom(QString::fromStdString(service.classroomServer().site()), "12345678", token);
                shared.isAsked = false;
            }
        });
    });
    watch.start(10ms);
    return QCoreApplication::exec();
}

/// The near end: a client whose service is far away.
class Student
{
public:
    Student()
    {
        // Comes before the settings and the screens, so that what the client stores lands in a
        // folder that vanishes with the run.
        folders::setRoot(home.path());
        const QJsonObject entries = QJsonDocument::fromJson(shared.configuration.data()).object();
        for (const QString &key : entries.keys())
            configuration::set(key, entries[key].toVariant().toString());
        configuration::set("classroomLog", "");
        device::setMediaDevices(false, true);
        device::StandIns::listen([this](std::span<const std::int16_t> piece) { ear.hear(piece); });
        (void)BKBroadcastManager::sharedBroadcastManager(); // it installs the devices
        IIOSAudioEngine::factory = [] { return std::make_unique<Mouth>(); };

        // With these in place the client starts as one who has signed in already.
        VUDFileHelper::userDefaults().set(keys::token, entries["token"].toString());
        VUDFileHelper::userDefaults().set(keys::uid, uid);
        VUDFileHelper::userDefaults().set(keys::school_s, true); // or the home page would ask for it
        delegate.customTab = new CustomViewController(&window);
        delegate.showTabs();
        stack = static_cast<NavigationController *>(delegate.customTab->screen(0));
        window.show();
        eyes.callOnTimeout([this] { look(); });
        // Looking every 5 ms makes the ages of strokes, pictures and pages up to that much too
        // high.
        eyes.start(5ms);
    }

    void ask()
    {
        // Waits for the client's connection first, so that signing in is not counted. The times in
        // the output start at asked, after the screen has been pushed.
        runUntil([] { return SocketManager::defaultSocketManager().isLoginSocket; });
        stack->push(new FindTeacherVC({"question.jpg", "190", "1"}), false);
        asked = now();
    }

    // Returns the seconds it took, to within some 5 ms. After three minutes the whole run is given
    // up, so a lesson that hangs cannot hang the bench.
    double runUntil(const std::function<bool()> &holds)
    {
        const double start = now();
        while (!holds()) {
            if (now() - start > 180'000)
                qFatal("The lesson does not go on.");
            runFor(5);
        }
        return (now() - start) / 1000;
    }

    bool seesPage() const
    {
        const auto *const view = stack->findChild<BKDocView *>();
        return view && view->isVisible() && view->isPageLoaded();
    }

    void end()
    {
        // In this order, as the second button confirms the first. The buttons are looked up anew
        // for each text, which finds those of a dialog that the first click has opened.
        for (const char *text : {"结束", "确定"})
            for (Button *button : window.findChildren<Button *>())
                if (button->isVisible() && button->text() == text)
                    button->click();
        const double wait = runUntil([&] { return stack->find<BillingInfoVC>(); });
        std::printf("The bill came after %.1f s.\n", wait);
        stack->popToRoot(false);
        runFor(1000);
    }

    /// For so many seconds, with a line for each ten of them.
    void attend(int seconds)
    {
        for (int each = 0; each < seconds; each += 10) {
            runFor(10'000);
            const auto status = StatusRunTimingView::status();
            // Ten seconds should bring ten tones each way and fifty strokes, so a smaller first
            // number shows what was lost or is late. Pictures and pages have no number to compare
            // with.
            std::printf("%4.0f s  student hears %-26s teacher hears %-26s strokes %-26s camera %-24s pages %s  %s\n",
                        (now() - asked) / 1000, shared.heardByStudent.take(10).c_str(),
                        shared.heardByTeacher.take(10).c_str(), shared.strokes.take(50).c_str(),
                        shared.pictures.take().c_str(), shared.pages.take().c_str(), qPrintable(status.value_or("")));
        }
    }

    QTemporaryDir home;
    Window window;
    AppDelegate delegate{window};
    NavigationController *stack = nullptr;
    double asked = 0;

private:
    void look()
    {
        const QString status = StatusRunTimingView::status().value_or("");
        if (std::exchange(told, status) != status)
            std::printf("%6.1f s  the student is told: \"%s\"\n", (now() - asked) / 1000, qPrintable(status));
        // Outside a running classroom there is nothing to look at, and the routine is not asked
        // for its document.
        if (!stack->find<OTORealTimeVC>() || !BKBroadcastManager::sharedBroadcastManager().isHeartBeating())
            return;
        if (const auto *const video = stack->findChild<TeacherVideo *>())
            for (const QWidget *child : video->findChildren<QWidget *>())
                if (const auto *const view = dynamic_cast<const VideoView *>(child))
                    see(view->picture());
        const RtDocument *const document = RoutineInstance()->DocGetCurrentDoc();
        if (!document)
            return;
        // From the newest backwards, up to the first that is known, so a page full of old strokes
        // costs one lookup. The colour is the time of drawing and serves as the name of the
        // stroke.
        for (const RtPage &page : document->pages)
            for (const RtAnno &anno : std::views::reverse(page.annos)) {
                const auto *const stroke =
                    std::get_if<RtAnnoFreepen>(&anno); // the local teacher draws other things too
                if (!stroke || !strokes.insert(stroke->color).second)
                    break;
                // The mask makes the difference right across the wrap: drawn at 0xFFFFF0 and seen
                // at 0x000010 is 32 ms.
                shared.strokes.add((std::uint32_t(now()) - stroke->color) & 0xFFFFFF);
            }
        // A turn counts once, when the client is on the teacher's page and has its picture loaded.
        // One that was overtaken by the next before it was shown is not counted.
        if (document->currentPageIndex == shared.page && turned != shared.turned && seesPage())
            shared.pages.add(now() - (turned = shared.turned));
    }

    void see(const QImage &picture)
    {
        // A picture too narrow for the 24 squares, or none at all, passes for the one seen last
        // and so adds nothing.
        const std::uint32_t taken = picture.width() < bits * square ? seen : timeIn(picture);
        const std::uint32_t age = (std::uint32_t(now()) - taken) & 0xFFFFFF;
        if (std::exchange(seen, taken) != taken && age < 60'000) // else it is the local teacher's
            shared.pictures.add(age);
    }

    Ear ear{shared.heardByStudent};
    QTimer eyes;
    QString told;
    std::set<std::uint32_t> strokes;
    std::uint32_t seen = 0;
    double turned = 0;
};

void setLine(const QByteArray &settings)
{
    // The line reads its settings from these two files, one for each direction. Without the
    // variables there is no line and nothing happens.
    for (const char *way : {"LINE_UP", "LINE_DOWN"})
        if (const char *const name = std::getenv(way))
            if (QFile file(name); file.open(QFile::WriteOnly))
                file.write(settings);
}

/// Whatever is opened from now on has this address, and the one before is gone.
void takeAddress(const QString &address, const QString &before = {})
{
    // All of 127.0.0.0/8 would belong to this machine.
    QString commands =
        before.isEmpty() ? "ip route del local 127.0.0.0/8 dev lo table local" : "ip addr del " + before + "/32 dev lo";
    commands += "; ip addr add " + address + "/32 dev lo";
    // The source address in the route is what new connections to the servers will come from.
    for (const char *server : {"127.0.0.1", "127.0.0.2", "127.0.0.3"})
        commands += QString("; ip route replace local %1 dev lo table local src %2").arg(server, address);
    // Run only under a line, so a plain run leaves the addresses of the machine alone.
    if (std::getenv("LINE_UP") && std::system(qPrintable(commands)) != 0)
        qWarning("The address did not change.");
}

// In the first lesson isAsked is down and the service's own teacher answers. In the second it is
// raised before the question, and the student enters the far teacher's room, where twenty pages
// are already waiting.
void measure(Student &student)
{
    student.ask();
    std::printf("photo shown after %.1f s\n", student.runUntil([&] { return student.seesPage(); }));
    student.end();

    shared.isAsked = true;
    student.ask();
    std::printf("late joiner: first page after %.1f s\n", student.runUntil([&] { return student.seesPage(); }));
    student.attend(60);
    student.end();
}

// 120 s, the 10 s cut, 160, 160 and 150 s make the ten minutes.
void liveADay(Student &student, const QByteArray &settings)
{
    takeAddress("127.0.0.10");
    shared.isAsked = shared.turnsPages = true;
    student.ask();
    student.attend(120);
    std::puts("No network for ten seconds.");
    setLine("cut=1");
    // Nothing is printed during the cut, so the next line of attend() covers these ten seconds too
    // and may count more than were due.
    runFor(10'000);
    setLine(settings);
    student.attend(160);
    std::puts("Another way to the service, which nobody tells.");
    setLine(settings + " address=1");
    student.attend(160);
    std::puts("Another cable, and so another address.");
    takeAddress("127.0.0.11", "127.0.0.10");
    student.attend(150);
    student.end();
}

/// A second teacher, at the near end.
struct Publisher : IRoomEvent, IDocEvent {
    // The constructor is the whole measurement. It needs no event loop, as it gives the classroom
    // its heartbeats itself.
    Publisher()
    {
        CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing); // it has no ears, and would complain of each word
        const QJsonObject entries = QJsonDocument::fromJson(shared.configuration.data()).object();
        routine.SetRoomEvent(this);
        routine.SetDocEvent(this);
        routine.LaunchWithINI(entries["publisher"].toString().toStdString());
        const RtDocument *opened = nullptr;
        // The document is asked for only after joining, and again with each beat until there is
        // one. The clock starts after that, so joining is not part of the result.
        beatUntil([&] { return isIn && (opened = routine.DocOpen("photos")); });
        const double start = now();
        const std::uint32_t id = opened->docID;
        for (const std::uint32_t page : {0, 1})
            routine.DocTranslateData(id, page, 800, 600, 24, {}, {}, {}, {}, std::string(1'000'000, 'x'));
        routine.DocTranslateEnd(id, true);
        // The count is kept by the far teacher, so the time ends when the pages have arrived there
        // and not when they were sent. The beats must go on meanwhile, or nothing would be sent.
        beatUntil([] { return shared.uploaded == 2; });
        std::printf("two pages of 1 MB were there after %.1f s\n", (now() - start) / 1000);
        RoutineRelease();
    }
    void OnRoomConnect(bool) override { routine.RoomJoin(); }
    void OnDocJoinConfirm(bool) override { isIn = true; }

    static void beatUntil(const std::function<bool()> &holds)
    {
        for (; !holds(); std::this_thread::sleep_for(20ms))
            RoutineHeartBeat();
    }

    IRoutine &routine = *RoutineInstance();
    bool isIn = false;
};

int learn(int &argc, char **argv)
{
    // The far end is still starting its service. Nothing of the configuration may be read before
    // this.
    while (!shared.isReady)
        std::this_thread::sleep_for(10ms);
    if (argc > 1 && std::string_view(argv[1]) == "upload")
        return Publisher(), 0;
    QApplication application(argc, argv);
    Student student;
    QByteArray settings;
    // Without a line the empty /dev/null is read, and the settings stay empty.
    if (QFile line(qEnvironmentVariable("LINE_UP", "/dev/null")); line.open(QFile::ReadOnly))
        settings = line.readAll().trimmed();
    std::printf("The line: %s\n", settings.isEmpty() ? "none" : settings.constData());
    // Any argument other than upload means the day.
    if (argc > 1)
        liveADay(student, settings);
    else
        measure(student);
    return 0;
}

}

// The child is the service with the teacher, the parent the student, and the parent's result is
// that of the run. The fork comes before Qt and before any thread, since a child gets only the
// thread that forked.
int main(int argc, char **argv)
{
    // Whole lines are written at once, so those of the two processes do not mix, and no
    // half-filled buffer is copied by the fork.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const pid_t far = fork();
    if (far == 0)
        return teach(argc, argv);
    const int result = learn(argc, argv);
    kill(far, SIGTERM);
    waitpid(far, nullptr, 0);
    return result;
}
