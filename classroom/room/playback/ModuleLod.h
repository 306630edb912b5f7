#pragma once

#include "classroom/room/base/ModuleBase.h"
#include "classroom/room/playback/LodEvent.h"
#include "classroom/room/playback/UcLiveOnDemand.h"

/// Asks the owner of a local file to play it, or tells that he cannot.
struct LodCommandPdu {
    enum Command : std::uint8_t { Play = 1, Stop, Skip, Failed };
    static constexpr std::uint16_t type = 3585;
    std::uint8_t command{};
    std::string id{};
    std::uint32_t time{}, playTimes{};
    void fields(Wire &wire) { wire(command, id, time, playTimes); }
};

/// Playback on demand: the list of what can be played into the room, and the item that is playing or paused. The staff
/// publishes the configuration's files and relays. Picture and sound come through the video and audio modules.
class ModuleLod final : public ModuleBase, private ILivedemandSink
{
public:
    static constexpr SessionType sessionType = SESSION_LOD;
    static constexpr std::uint16_t statusResource = 16, sourceResource = 33;
    using ModuleBase::ModuleBase;

    /// An item goes on from where it was paused; `startTime` is only for the owner of another's file.
    bool PlayLod(File id, std::uint32_t startTime, std::int32_t playTimes);
    /// These three are for the current item. A pause is a stop that tells the position.
    bool SkipLod(File id, std::uint32_t time) { return Ask(LodCommandPdu::Skip, id, time); }
    bool StopLod(File id) { return Ask(LodCommandPdu::Stop, id, 0); }
    bool PauseLod(File id) { return Current() && Ask(LodCommandPdu::Stop, id, Current()->currentTime); }
    bool AddLocalLodItem(const std::string &name, const std::string &url);
    bool RemoveLodItem(File id);

    /// What a player of local files is to send.
    struct Parameters {
        int width = 320, height = 240, frameRate = 15;
        bool flag = false;
    };
    [[nodiscard]] const Parameters &GetParam() const { return parameters; }
    /// Numbers of 0 or less stay as they were.
    void SetParam(const Parameters &wanted);

    void SetFeature() override;
    void OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given) override;
    void OnUnRegister(std::uint32_t reason) override;
    void OnData(std::uint32_t flags, UserId sender, std::string_view data) override;

private:
    void OnStartLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t total, std::uint32_t loops,
                                    std::uint32_t position) override;
    void OnStopLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t played, std::uint32_t total) override;
    void OnSkipLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t time) override;
    void OnFileInit(std::uint32_t result, File file, std::uint32_t total) override;
    void OnLiveStatus(File file, std::uint32_t position) override;
    int SendLodData(std::string_view data, std::uint32_t flags) override;

    void UpdateLodResource();
    LiveodItem &AddLodItem(File id);
    void Erase(std::string id);
    /// By its id, else by its url.
    LiveodItem *FindItem(File text);
    LiveodItem *Current() { return currentId.empty() ? nullptr : FindItem(currentId); }
    [[nodiscard]] bool IsOthers(File id) const;
    [[nodiscard]] bool IsStaff() const { return room.users.own.HasRole(ROLE_STAFF); }

    bool Ask(LodCommandPdu::Command command, File id, std::uint32_t time);
    bool CarryOut(const LodCommandPdu &order);
    void On(UserId sender, const LodCommandPdu &order);
    void ExceptionRollback();
    void Tell(void (ILodEvent::*event)(const LiveodItem &), LiveodItem copy) { room.sinks.Tell(event, copy); }

    CUcLiveOnDemand engine{*this};
    std::vector<std::string> sources; // the ids of the configuration's
    std::vector<LiveodItem> items;
    std::string currentId;
    bool isPlaying = false, isPaused = false;
    bool m_bException = false; // the session was lost while it played
    Parameters parameters;
};
