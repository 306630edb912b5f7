#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/device/Camera.h"
#include "platform/device/KeptDevice.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/Microphone.h"
#include "platform/device/Photos.h"
#include "platform/device/Speaker.h"
#include "platform/pictures/PictureThreads.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/PrivatePulse.h"
#include "tests/support/Screen.h"
#include "tests/support/SpeakerEar.h"

#include <gmock/gmock.h>

#include <QElapsedTimer>
#include <QFileDialog>
#include <QLineEdit>
#include <QListView>
#include <QLocalServer>
#include <QPainter>
#include <QTemporaryDir>

#include <future>
#include <thread>

using namespace device;

namespace {

// What a microphone hands over.
struct Recording {
    std::mutex mutex;
    std::vector<std::int16_t> samples;
    QStringList failures;
    Microphone microphone;

    explicit Recording(const SoundOptions &options = {})
        : microphone(
            options,
            [=, this](std::span<const std::int16_t> piece) {
                const std::scoped_lock lock(mutex);
                EXPECT_EQ(piece.size(), options.pieceSize());
                samples.insert(samples.end(), piece.begin(), piece.end());
            },
            [this](const QString &reason) {
                const std::scoped_lock lock(mutex);
                failures.append(reason);
            })
    {
    }

    bool hears(double hertz)
    {
        return waitFor([&] {
            const std::scoped_lock lock(mutex);
            return samples.size() > 3200 && amplitudeOf(hertz, std::span(samples).last(3200), 16000) > 7000;
        });
    }

    bool failsWith(const char *key)
    {
        return waitFor([&] {
            const std::scoped_lock lock(mutex);
            return failures == QStringList{text(key)};
        });
    }
};

Fill toneOf(int hertz, int rate)
{
    return [=, frame = 0](std::span<std::int16_t> piece) mutable {
        for (auto &sample : piece)
            sample = std::int16_t(8192 * std::sin(2 * std::numbers::pi * hertz * frame++ / rate));
    };
}

void unexpected(const QString &reason) { ADD_FAILURE() << qPrintable(reason); }

// Takes longer to fail than a KeptDevice waits before it looks again.
struct SlowFailure : OpenDevice {
    explicit SlowFailure(Failed failed) : OpenDevice(Kind::microphone, std::move(failed))
    {
        open([](Hardware &, const Hardware::Lost &) {
            std::this_thread::sleep_for(std::chrono::milliseconds(700));
            return std::unique_ptr<Hardware::Running>();
        });
    }
};

}

TEST(Devices, NobodyWaitsLongForASoundServerThatSaysNothing)
{
    const QTemporaryDir folder;
    QLocalServer silent;
    ASSERT_TRUE(silent.listen(folder.filePath("native")));
    qputenv("PULSE_SERVER", "unix:" + silent.fullServerName().toUtf8());
    configuration::set("microphone", {});
    QElapsedTimer clock;
    clock.start();
    EXPECT_FALSE(hasMicrophone());
    EXPECT_LT(clock.elapsed(), 10'000);
}

TEST(Devices, RealMicrophoneHearsRealSpeakerUntilItIsUnplugged)
{
    PrivatePulse *pulse = PrivatePulse::use();
    ASSERT_TRUE(pulse);
    ASSERT_TRUE(waitFor(hasMicrophone));
    EXPECT_TRUE(Recording({.name = "no such microphone"}).failsWith("microphone.unusable"));

    const Speaker speaker({.rate = 44100}, toneOf(600, 44100), unexpected);
    Recording recording({.pieceMs = 60});
    EXPECT_TRUE(recording.hears(600));

    ASSERT_TRUE(pulse->unplugMicrophone());
    EXPECT_TRUE(recording.failsWith("microphone.lost"));
    EXPECT_TRUE(Recording().failsWith("microphone.missing"));
}

TEST(Devices, SoundComesBackHoweverLongItsServerHasBeenAway)
{
    struct Kept : KeptDevice {
        using KeptDevice::KeptDevice;
        void hasComeBack() override { ++returns; }
        int returns = 0;
    };
    PrivatePulse *pulse = PrivatePulse::use();
    ASSERT_TRUE(pulse);
    pulse->stop();
    EXPECT_TRUE(Recording().failsWith("microphone.missing"));
    pulse->start();
    ASSERT_TRUE(PrivatePulse::use() && waitFor(hasMicrophone));

    QStringList failures;
    const auto failed = [&](const QString &reason) { failures.append(reason); };
    Kept speaker(Kind::speaker, failed), microphone(Kind::microphone, failed);
    speaker.open(
        [](const Failed &lost) { return std::make_shared<Speaker>(SoundOptions(), toneOf(600, 16000), lost); });
    std::atomic<int> loudPieces = 0;
    microphone.open([&](const Failed &lost) {
        const auto hear = [&](std::span<const std::int16_t> piece) { loudPieces += std::ranges::max(piece) > 7000; };
        return std::make_shared<Microphone>(SoundOptions(), hear, lost);
    });
    const auto isHeard = [&] {
        loudPieces = 0;
        return waitFor([&] { return loudPieces > 10; });
    };
    ASSERT_TRUE(isHeard());

    pulse->stop();
    pulse->start();
    ASSERT_TRUE(PrivatePulse::use());
    EXPECT_TRUE(isHeard());
    EXPECT_EQ(failures, QStringList()) << "a restart is no loss";

    pulse->stop();
    EXPECT_TRUE(waitFor([&] { return failures.size() == 2; }));
    EXPECT_THAT(failures, testing::UnorderedElementsAre(text("microphone.lost"), text("speaker.lost")));
    pulse->start();
    EXPECT_TRUE(waitFor([&] { return speaker.returns == 1; }));
    EXPECT_TRUE(Recording().failsWith("microphone.unusable")) << "Qt takes it for being there still";
    ASSERT_TRUE(PrivatePulse::use());
    EXPECT_TRUE(isHeard());

    speaker.close();
    pulse->stop();
    pulse->start();
    ASSERT_TRUE(PrivatePulse::use());
    const Speaker beforeQtIsBack({}, toneOf(600, 16000), unexpected);
    EXPECT_TRUE(isHeard());
}

TEST(Devices, SoundWaitsForAServerThatIsBusyAndTheWindowDoesNot)
{
    PrivatePulse *pulse = PrivatePulse::use();
    ASSERT_TRUE(pulse);
    const Speaker speaker({}, toneOf(600, 16000), unexpected);
    ASSERT_TRUE(waitFor([&] { return speaker.isWorking(); }) && pulse->keepBusyFor(std::chrono::seconds(3)));
    Recording recording;
    QElapsedTimer clock;
    clock.start();
    EXPECT_TRUE(hasMicrophone());
    EXPECT_LT(clock.elapsed(), 1000);
    EXPECT_TRUE(recording.hears(600));
}

TEST(Devices, SoundGoesThroughWhatTheDesktopPrefersNow)
{
    PrivatePulse *pulse = PrivatePulse::use();
    ASSERT_TRUE(pulse && waitFor(hasMicrophone) && pulse->plugHeadset());
    ASSERT_TRUE(waitFor([] { return OpenDevice::names(Kind::microphone).contains("mouth"); }));
    for (const auto &[heard, played] : {std::pair("", "ears"), {"mouth", ""}}) {
        const Speaker speaker({.name = played}, toneOf(600, 16000), unexpected);
        EXPECT_TRUE(Recording({.name = heard}).hears(600));
    }
}

TEST(Devices, StandInsDoWhatTheConfigurationSays)
{
    QByteArray wave = QByteArray::fromHex("5249464600000000 57415645 666d7420 10000000 0100 0100 401f0000 803e0000 0200"
                                          "1000 64617461 803e0000");
    std::vector<std::int16_t> samples(8000);
    toneOf(300, 8000)(samples);
    wave.append(reinterpret_cast<const char *>(samples.data()), 16000);
    ASSERT_TRUE(folders::writeFile(folders::temporary() + "/voice.wav", wave));

    for (const auto &[entry, hertz] : {std::pair<QString, int>{"tone", 440},
                                       {"tone:1000", 1000},
                                       {"file:" + folders::temporary() + "/voice.wav", 300}}) {
        configuration::set("microphone", entry);
        Recording recording;
        EXPECT_TRUE(recording.hears(hertz)) << hertz;
        StandIns::unplug(Kind::microphone);
        EXPECT_TRUE(recording.failsWith("microphone.lost"));
    }
    for (const auto &[entry, key] : {std::pair{"none", "microphone.missing"}, {"file:gone", "microphone.unusable"}}) {
        configuration::set("microphone", entry);
        EXPECT_TRUE(Recording().failsWith(key)) << entry;
    }
}

TEST(Devices, OneThatIsStillBeingOpenedHasNotComeBack)
{
    struct Kept : KeptDevice {
        using KeptDevice::KeptDevice;
        void hasComeBack() override { ADD_FAILURE(); }
    };
    configuration::set("microphone", "tone");
    int attempts = 0, failures = 0;
    Kept microphone(Kind::microphone, [&](const QString &) { ++failures; });
    microphone.open([&](const Failed &failed) {
        ++attempts;
        return std::make_shared<SlowFailure>(failed);
    });
    EXPECT_TRUE(waitFor([&] { return attempts == 3; }));
    EXPECT_EQ(failures, 1);
}

TEST(Devices, WorkForAThreadWithoutAnEventLoopAndAreSilentOnceEnded)
{
    const SpeakerEar ear;
    std::atomic<bool> ended = false, late = false;
    std::jthread([&] {
        const Speaker speaker(
            {},
            [&, tone = toneOf(600, 16000)](std::span<std::int16_t> piece) {
                tone(piece);
                std::this_thread::sleep_for(std::chrono::milliseconds(9));
                late = late || ended;
            },
            unexpected);
        for (int tries = 0; tries < 2000 && !ear.hears(600, 16000); ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }).join();
    ended = true;
    EXPECT_TRUE(ear.hears(600, 16000));
    QTest::qWait(100);
    EXPECT_FALSE(late);
}

TEST(Devices, CameraCropsToTheSizeAskedForAndMayOutliveItsView)
{
    QImage wide(300, 100, QImage::Format_RGB32);
    wide.fill(Qt::red);
    QPainter(&wide).fillRect(100, 0, 100, 100, Qt::green);
    ASSERT_TRUE(wide.save(folders::temporary() + "/wide.png"));
    configuration::set("camera", "file:" + folders::temporary() + "/wide.png");

    auto view = std::make_unique<VideoView>();
    const Camera camera({.size = {48, 64}, .fps = 100}, view->inlet(), unexpected);
    ASSERT_TRUE(waitFor([&] { return !view->picture().isNull(); }));
    EXPECT_EQ(view->picture().size(), QSize(48, 64));
    EXPECT_EQ(view->picture().pixelColor(0, 30), QColor(Qt::green));
    view.reset();
    QTest::qWait(50);
}

TEST(Devices, AChosenPhotoMayHaveMorePixelsThanAnybodyLooksAt)
{
    const auto window = showScreen(new ViewController);
    const QTemporaryDir album;
    QImage photo(8160, 6144, QImage::Format_RGB16);
    photo.fill(Qt::green);
    ASSERT_TRUE(photo.save(album.filePath("50.jpg")));
    QImage chosen;
    photos::choose(window.get(), 1, [&](const QList<QImage> &pictures) { chosen = pictures.first(); });
    emit window->findChild<QFileDialog *>()->filesSelected({album.filePath("50.jpg")});
    ASSERT_TRUE(waitFor([&] { return !chosen.isNull(); }));
    EXPECT_GT(chosen.width(), 4000);
    EXPECT_NEAR(double(chosen.width()) / chosen.height(), 8160.0 / 6144, 0.01);
}

TEST(Devices, APhotoThatTakesItsTimeIsSeenToBeOpened)
{
    const auto window = showScreen(new ViewController);
    const QTemporaryDir album;
    ASSERT_TRUE(QImage(9, 9, QImage::Format_RGB32).save(album.filePath("a.png")));
    std::promise<void> others;
    const std::shared_future<void> end = others.get_future().share();
    for (int thread = 0; thread < 2; ++thread)
        startOnPictureThread([end] { end.wait(); });
    bool isChosen = false;
    photos::choose(window.get(), 1, [&](const QList<QImage> &) { isChosen = true; });
    emit window->findChild<QFileDialog *>()->filesSelected({album.filePath("a.png")});
    EXPECT_TRUE(waitFor([] { return hints::current() == text("photo.opening"); }));
    others.set_value();
    EXPECT_TRUE(waitFor([&] { return isChosen && hints::current().isEmpty(); }));
}

TEST(Devices, APhotoIsOfferedWhateverTheCameraCallsIt)
{
    const auto window = showScreen(new ViewController);
    photos::choose(window.get(), 1, [](const QList<QImage> &) {});
    const QString names = window->findChild<QFileDialog *>()->nameFilters().first().section('(', 1).chopped(1);
    for (const QString file : {"IMG_0001.JPG", "IMG_0001.HEIC", "a.png"})
        EXPECT_TRUE(std::ranges::any_of(names.split(' '), [&](const QString &name) {
            return QRegularExpression::fromWildcard(name, Qt::CaseSensitive).match(file).hasMatch();
        })) << qPrintable(file);
}

TEST(Devices, AChosenPhotoIsOnWhiteWhereItIsClear)
{
    const auto window = showScreen(new ViewController);
    const QTemporaryDir album;
    QImage writing(9, 9, QImage::Format_ARGB32);
    writing.fill(Qt::transparent);
    ASSERT_TRUE(writing.save(album.filePath("a.png")));
    QImage chosen;
    photos::choose(window.get(), 1, [&](const QList<QImage> &pictures) { chosen = pictures.first(); });
    emit window->findChild<QFileDialog *>()->filesSelected({album.filePath("a.png")});
    ASSERT_TRUE(waitFor([&] { return !chosen.isNull(); }));
    EXPECT_EQ(chosen.pixelColor(4, 4), QColor(Qt::white));
}

TEST(Devices, ADoubleTapOnAPhotoClosesItsDialogOnceAllFingersAreUp)
{
    const auto window = showScreen(new ViewController);
    const QTemporaryDir album;
    ASSERT_TRUE(QImage(9, 9, QImage::Format_RGB32).save(album.filePath("a.png")));
    int chosen = 0;
    photos::choose(window.get(), 1, [&](const QList<QImage> &) { ++chosen; });
    const QPointer dialog = window->findChild<QFileDialog *>();
    dialog->setDirectory(album.path());
    auto *files = dialog->findChild<QListView *>("listView");
    ASSERT_TRUE(waitFor([&] { return files->model()->rowCount(files->rootIndex()) == 1; }));
    const QPoint file =
        files->viewport()->mapTo(dialog, files->visualRect(files->model()->index(0, 0, files->rootIndex())).center());
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    const auto touch = [&] { return QTest::touchEvent(dialog->windowHandle(), screen.get()); };
    touch().press(0, file);
    touch().release(0, file);
    touch().press(0, file);
    touch().stationary(0).press(1, {5, 5});
    ASSERT_TRUE(dialog && dialog->isVisible());
    QTest::keyClick(files, Qt::Key_Return); // chooses it once more
    touch().release(0, file).stationary(1);
    QTest::qWait(50);
    ASSERT_TRUE(dialog && dialog->isVisible());
    touch().release(1, {5, 5});
    EXPECT_TRUE(waitFor([&] { return !dialog && chosen == 1; }));
}

TEST(Devices, AChoiceThatWarnsGoesWithItsOwnerToo)
{
    const auto window = showScreen(new ViewController);
    auto *asker = new QObject;
    const QPointer dialog = static_cast<QDialog *>(photos::choose(asker, 1, [](const QList<QImage> &) {}));
    dialog->findChild<QLineEdit *>()->setText("nothing.jpg");
    QTimer::singleShot(50, asker, &QObject::deleteLater);
    dialog->accept(); // returns when the warning is closed
    EXPECT_TRUE(waitFor([&] { return !dialog; }));
}

TEST(Devices, AChoiceWhoseMenuIsOpenGoesWithItsOwnerToo)
{
    const auto window = showScreen(new ViewController);
    auto *asker = new QObject;
    const QPointer dialog = static_cast<QDialog *>(photos::choose(asker, 1, [](const QList<QImage> &) {}));
    QTimer::singleShot(50, asker, &QObject::deleteLater);
    emit dialog->findChild<QListView *>("listView")->customContextMenuRequested({5, 5}); // until the menu is closed
    EXPECT_TRUE(waitFor([&] { return !dialog; }));
}

TEST(Devices, AChoiceEndsWithTheWindow)
{
    auto window = showScreen(new ViewController);
    const QPointer dialog = photos::choose(window->root(), 1, [](const QList<QImage> &) {});
    window.reset();
    EXPECT_FALSE(dialog);
}

TEST(Devices, WhatIsNoPhotoIsToldByItsKind)
{
    const auto window = showScreen(new ViewController);
    const QTemporaryDir album;
    const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>)"; // may name files
    for (const auto &[name, hint] :
         {std::pair("a.png", text("photo.unreadable")), {"IMG_0001.dng", text("photo.unknownKind").arg("DNG")}}) {
        ASSERT_TRUE(folders::writeFile(album.filePath(name), drawing));
        photos::choose(window.get(), 1, [](const QList<QImage> &) { ADD_FAILURE(); });
        emit window->findChildren<QFileDialog *>().last()->filesSelected({album.filePath(name)});
        EXPECT_TRUE(waitFor([&] { return hints::current() == hint; })) << name;
    }
}

TEST(Devices, PhotoIsWhatTheCameraSees)
{
    setMediaDevices(true, true);
    const auto window = showScreen(new ViewController);
    QImage photo;
    photos::take(window->top(), [&](const QImage &taken) { photo = taken; });
    ASSERT_TRUE(waitFor([&] {
        tapText(text("photo.take"));
        return !photo.isNull();
    }));
    EXPECT_EQ(photo.size(), QSize(640, 480));

    photos::take(window->top(), [](const QImage &) { ADD_FAILURE(); });
    EXPECT_TRUE(waitFor([] {
        StandIns::unplug(Kind::camera);
        return hints::current() == text("camera.lost");
    }));
    EXPECT_TRUE(waitFor([&] { return window->top() == window->root(); }));
}
