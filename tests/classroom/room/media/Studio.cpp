/*
 * Gives a party devices made of threads and writes what comes out of the lesson into his diary.
 * The constructor sets the factories for microphone and speaker and attaches the studio as sink of
 * the four modules; camera and screen are served by the studio itself when the routine asks.
 * Pictures and screens are boiled down to short lines and pass through noteChange, which drops
 * repetitions. StudioTest wraps a scene so that the studio lives exactly as long as the scene
 * runs.
 */
#include "tests/classroom/room/media/Studio.h"

#include "classroom/media/audio/IOSAudioEngine.h"
#include "classroom/media/voice/AudioDeviceModule.h"
#include "media/h264.h"
#include "tests/media/specimen.h"

namespace {

struct Microphone : IIOSAudioEngine {
    bool StartSend() override
    {
        // Hands over the same piece again and again, and returns 60ms to match the 60 of the
        // speech.
        thread.emplace([this] {
            engineSink->OnRecordData(speech, false);
            return 60ms;
        });
        return true;
    }
    void PauseSend() override { thread.reset(); }
    void StopSend() override { thread.reset(); }

    const media::Samples speech = specimen::speech(60);
    // Declared after the speech it reads, so that it is destroyed first.
    std::optional<CUCLnxThreadTaskImpl> thread;
};

struct Speaker : ExternAudioDeviceModuleImpl {
    explicit Speaker(std::atomic<int> &loudest) : loudest(loudest) {}
    bool StartPlayout(AudioTransport &transport) override
    {
        // Holds the transport by reference, so the transport must live until StopPlayout.
        thread.emplace([this, &transport] {
            media::Samples piece(voicePiece);
            transport.NeedMorePlayData(piece);
            // Keeps the highest peak so far, so that a test can ask afterwards whether anything
            // was heard.
            loudest = std::max<int>(loudest, media::peak(piece));
            return 10ms;
        });
        return true;
    }
    void StopPlayout() override { thread.reset(); }

    std::atomic<int> &loudest;
    std::optional<CUCLnxThreadTaskImpl> thread;
};

std::string sizeText(int width, int height) { return std::to_string(width) + 'x' + std::to_string(height); }

// The types of the units behind start codes.
std::string unitsText(media::ByteSpan stream)
{
    std::string text = "units";
    for (const media::ByteSpan unit : media::h264::splitAtStartCodes(stream))
        text += ' ' + std::to_string(media::h264::typeOf(unit));
    return text;
}

} // namespace

Studio::Studio(Party &party) : party(party)
{
    // Set before attach(), so that a device made by the new routine already comes from here.
    IIOSAudioEngine::factory = [] { return std::make_unique<Microphone>(); };
    AudioDeviceModule::factory = [this] { return std::make_unique<Speaker>(loudestHeard); };
    attach();
}

Studio::~Studio()
{
    // The handler may refer to locals of a scene that has returned, and the release below still
    // writes lines, so it is dropped first. The factories go last, as the speaker's one holds this
    // studio.
    party.whenHeard = {};
    RoutineRelease();
    EXPECT_FALSE(camera);
    IIOSAudioEngine::factory = {};
    AudioDeviceModule::factory = {};
}

void Studio::attach()
{
    party.attach();
    party->SetAudioEvent(this);
    party->SetVideoEvent(this);
    party->SetAsEvent(this);
    party->SetLodEvent(this);
}

Party::Result Studio::joins()
{
    const Party::Result isIn = party.joins();
    return isIn ? isReady() : isIn;
}

Party::Result Studio::isReady()
{
    const Party::Result result = party.hearsAll({"audio 1", "video 1", "share 1", "playback 1"});
    return result ? settles(party) : result;
}

Party::Result Studio::rejoins()
{
    if (const Party::Result isLost = party.hears("reconnecting"); !isLost)
        return isLost;
    Party::skip(2s);
    return isReady();
}

// Key 0 stands for the shared screen, the others for users. The lock guards the map alone and is
// given up before the note, as a handler of that line may call back into the studio.
void Studio::noteChange(UserId whose, const std::string &line)
{
    std::unique_lock lock(mutex);
    if (std::exchange(lastSeen[whose], line) == line)
        return;
    lock.unlock();
    party.note(line);
}

void Studio::OnVideoData4Render(UserId user, const RenderParam &shape, media::ByteSpan frame)
{
    // Rounds to tens, since coding shifts the grey a little: 195 to 204 all give 20.
    const std::string content = isH264(shape.format) ? unitsText(frame) : std::to_string((frame[0] + 5) / 10);
    noteChange(user, "picture " + std::to_string(user) + ' ' + sizeText(shape.width, shape.height) + ' ' + content);
}

bool Studio::StartCaptureVideo(IVideoDataSink &sink, const std::string &name, int width, int height, int rate)
{
    // Without a camera there is no "filming" line either.
    if (isCameraBroken)
        return false;
    // The thread starts before "filming" is written. A handler may close the camera on that line,
    // and if the order were reversed it would find nothing to stop and the camera would start
    // after it.
    camera.emplace([this, &sink, width, height] {
        // I420 has a full plane of brightness and two quarter planes of colour: for 320x240 that
        // is 76800 + 38400 bytes. Colour stays at 128, which is grey.
        media::Bytes frame(std::size_t(width * height * 3 / 2), 128);
        std::fill_n(frame.begin(), width * height, shade.load());
        sink.OnVideoData({.width = width, .height = height, .format = VIDEO_FORMAT_I420}, frame);
        return 50ms;
    });
    party.note("filming", name, sizeText(width, height), rate);
    return true;
}

void Studio::OnAsData(media::ByteSpan data, int width, int height)
{
    const auto bits = [](media::ByteSpan pixel) {
        return std::string{char('0' + pixel[0] / 128), char('0' + pixel[1] / 128), char('0' + pixel[2] / 128)};
    };
    // Three bytes for each pixel make a picture, 9216 for 64x48, told by its first and last pixel.
    // Other data with a width is a record; without one it is a piece of the stream.
    const bool isPicture = data.size() == std::size_t(width * height * 3);
    const std::string content = isPicture ? bits(data) + ' ' + bits(data.last(3)) : width ? "record" : unitsText(data);
    noteChange(0, "screen " + sizeText(width, height) + ' ' + content);
}

void Studio::OnAsEnd()
{
    // Replaces the last screen seen, so that the next share is noted even if it shows the same
    // picture.
    noteChange(0, "no screen");
    party.note("share ended");
}

bool Studio::GetAsCaptureFrame(media::Bytes &screen, int &width, int &height)
{
    width = screenWidth;
    height = screenHeight;
    screen.assign(std::size_t(width * height * 3), 0);
    // Captured pixels have blue first and red last, while those handed to OnAsData have red first.
    // Byte 2 set here is thus told as 100, and byte 0 in the lower half as 001.
    const std::size_t upper = isScreenRed ? 2 : 1;
    for (std::size_t at = 0; at < screen.size(); at += 3)
        screen[at + (at < screen.size() / 2 ? 0 : upper)] = 255;
    ++screensTaken;
    return true;
}

StudioTest::Script StudioTest::withStudio(const Scene &scene)
{
    // Copies the scene, since the script is run after this call has returned and perform() passes
    // a temporary.
    return [scene](Party &party) {
        Studio studio(party);
        scene(party, studio);
    };
}

void StudioTest::perform(const Scene &ofOrganizer, const Scene &ofAttendee)
{
    const auto together = [](const Scene &scene, UserId other) {
        // Holds the scene by reference, which lasts because play() runs inside perform().
        return withStudio([&scene, other](Party &party, Studio &studio) {
            ASSERT_TRUE(studio.joins());
            ASSERT_TRUE(party.hears("user " + std::to_string(other) + " *") && party.meet());
            scene(party, studio);
            // An ASSERT that fails in the scene leaves just the scene and arrives here. A party
            // that has failed does not wait for the other.
            EXPECT_TRUE(HasFailure() || party.meet());
        });
    };
    play(together(ofOrganizer, attendee), together(ofAttendee, organizer));
}
