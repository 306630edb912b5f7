#pragma once

#include "classroom/media/common/UCLnxThreadTaskImpl.h"
#include "tests/classroom/room/LessonTest.h"

/// A party's microphone, speaker, camera and screen, each working on a thread of its own, and the sinks that write into
/// his diary what he hears and sees. It releases the routine when it goes.
///
/// The camera films one shade of grey, told in tens: "picture 1001 320x240 20". The screen is blue below, and above of
/// one colour, told as three bits: "screen 64x48 100 001". Pictures are noted when they change.
class Studio final : private IAudioEvent, private IVideoEvent, private IAsEvent, private ILodEvent
{
public:
    explicit Studio(Party &party);
    ~Studio();

    /// For the routine that follows a release.
    void attach();
    /// Joins, and waits for the four modules.
    [[nodiscard]] Party::Result joins();
    [[nodiscard]] Party::Result isReady();
    /// After the loss of the server.
    [[nodiscard]] Party::Result rejoins();

    std::atomic<int> shade = 200, screenWidth = 64, screenHeight = 48;
    std::atomic<bool> isScreenRed = true;
    std::atomic<int> loudestHeard = 0;
    std::atomic<int> screensTaken = 0;
    int cameras = 1;
    bool isCameraBroken = false, takesEncodedScreens = true;
    std::optional<CUCLnxThreadTaskImpl> camera; // while it runs

private:
    using Item = const LiveodItem &;
    void noteChange(UserId whose, const std::string &line);
    void note(const char *event, Item item) { party.note(event, item.name, item.currentTime, item.totalTime); }

    void OnAudioJoinConfirm(bool isReady) override { party.note("audio", isReady); }
    void OnMicAvailable(bool isThere) override { party.note("has mic", isThere); }
    void OnMicOpened() override { party.note("mic opened"); }
    void OnMicClosed() override { party.note("mic closed"); }
    void OnMicLevel(int level) override { party.note("mic level", level > 0); }
    void OnSpeakerAvailable(bool isThere) override { party.note("has speaker", isThere); }
    void OnSpeakerOpened() override { party.note("speaker opened"); }
    void OnSpeakerClosed() override { party.note("speaker closed"); }
    void OnSpeakerLevel(int level) override { party.note("speaker level", level > 0); }
    void OnSpeakerLevelByUser(int level, UserId user) override { party.note(level ? "voice" : "silence", user); }

    void OnVideoJoinConfirm(bool isReady) override { party.note("video", isReady); }
    void OnCameraAvailable(bool isThere) override { party.note("has camera", isThere); }
    void OnCameraOpened() override { party.note("camera opened"); }
    void OnCameraClosed() override { party.note("camera closed"); }
    void OnUserJoinVideo(const UserInfo &user) override { party.note("video of", user.userId); }
    void OnUserQuitVideo(UserId user) override { party.note("no video of", user); }
    void OnVideoActive(const UserInfo &user, bool isActive) override { party.note("active", user.userId, isActive); }
    void OnVideoDisplay(const UserInfo &user) override { party.note("displayed", user.userId); }
    void OnVideoUndisplay(UserId user) override { party.note("undisplayed", user); }
    void OnVideoSyncChanged(bool isOn, const std::vector<UserId> &users) override
    {
        party.note("sync", isOn, testing::PrintToString(users));
    }
    void OnVideoData4Render(UserId user, const RenderParam &shape, media::ByteSpan frame) override;
    bool StartCaptureVideo(IVideoDataSink &sink, const std::string &name, int width, int height, int rate) override;
    void StopCaptureVideo() override { camera.reset(); }
    int GetCaptureDeviceCount() override { return cameras; }
    bool GetCaptureDeviceName(int, std::string &name, std::string &unique) override
    {
        name = unique = "front";
        return true;
    }

    void OnAsJoinConfirm(bool isReady) override { party.note("share", isReady); }
    void OnAsBegin(UserId user) override { party.note("shared by", user); }
    void OnAsData(media::ByteSpan data, int width, int height) override;
    void OnAsEnd() override;
    bool TakesEncodedFrames() override { return takesEncodedScreens; }
    bool GetAsCaptureFrame(media::Bytes &screen, int &width, int &height) override;
    int GetAsCaptureState() override { return 20; }

    void OnLodJoinConfirm(bool isReady) override { party.note("playback", isReady); }
    void OnLodFailed(const std::string &id) override { party.note("failed", id); }
    void OnLodStart(Item item) override { note("started", item); }
    void OnLodSkip(Item item) override { note("skipped", item); }
    void OnLodPause(Item item) override { note("paused", item); }
    void OnLodStop(Item item) override { note("stopped", item); }
    void OnLodPlaying(Item item) override { note("playing", item); }
    void OnLodResourceAdd(Item item) override { party.note("listed", item.type, item.id); }
    void OnLodResourceRemove(const std::string &id) override { party.note("unlisted", id); }

    Party &party;
    std::mutex mutex;
    std::map<UserId, std::string> lastSeen;
};

/// Lessons in which each has a studio.
class StudioTest : public LessonTest
{
protected:
    using Scene = std::function<void(Party &, Studio &)>;

    static Script withStudio(const Scene &scene);
    /// Both have joined with all modules and know of each other, and neither goes before the other is through.
    void perform(const Scene &ofOrganizer, const Scene &ofAttendee);
};

/// Sends on a module's session what the module itself would not.
struct Forger : ModuleBase {
    static IMeetingSession &sessionOf(Party &party, SessionType type)
    {
        return *(party->GetRoom().FindModule(type)->*&Forger::session).get();
    }
    static std::uint32_t channel(Party &party, SessionType type, std::string_view name = "GEN_SESS_DEF_CHANN_A")
    {
        return (party->GetRoom().FindModule(type)->*&Forger::resources).GetDefaultChannel(name);
    }
    static void send(Party &party, SessionType type, std::string_view data)
    {
        EXPECT_EQ(sessionOf(party, type).SendData(channel(party, type), DATA_CODED, data, false), UC_OK);
    }
};
