#pragma once

#include "classroom/conference/meeting/MeetingRecords.h"
#include "classroom/room/base/SessionType.h"

#include <map>

using IdcEntry = MeetingIDC;

struct LodRecord {
    std::string id{}, url{}, name{}, desc{};
    std::int32_t codecType = 0;
};

struct RelayRecord {
    std::string id{}, confId{}, siteId{}, name{}, serviceType{};
    std::int32_t codecType = 0;
};

/// The application's own values, which win over the server's.
struct ConfigOverride {
    bool telMeeting = false, recordAuto = false;
    std::int32_t maxVideoWidth = 0, maxVideoHeight = 0, maxVideoFps = 0;
    bool autoFps = false;
    std::int32_t ftMaxCount = 0, ftMaxSize = 0;
};

/// All that is known about the lesson: what the launch brought, and what the conference server has configured. There is
/// one for as long as the engine runs, so what a later lesson does not mention keeps its value. For the main thread.
struct Config {
    [[nodiscard]] static Config &Instance();

    /// Whether the module of a session is to be started.
    [[nodiscard]] bool IsEnabled(SessionType type) const;
    /// 1 from the start, 2 with the broadcast, else 0.
    [[nodiscard]] std::int32_t GetRecordMode() const { return m_bRecordAuto ? 1 : m_bRecordWithBroadcast ? 2 : 0; }
    /// The address with the own user and the conference in its query.
    [[nodiscard]] std::string MakeLeavingUrl(const std::string &address) const;

    /// From the launch.
    std::string m_strConfID, m_strConfName, m_strConfPassword, m_strHostPassword;
    std::int32_t m_nServiceType = 0, m_nUserRole = 0, m_nClassType = 0;
    std::uint64_t m_llOwnerSiteID = 0, m_llGlobalUserID = 0;
    std::string m_strIDCTop, m_strALBAddress, m_strALBAddress2;
    std::vector<IdcEntry> m_idcList;
    CUserInfo m_myInfo;
    bool m_bNeedPing = false, m_bInvisibleUser = false;
    std::string m_strEventUrl, m_strWebApiUrl, m_strDiagnoseUploadUrl, m_strLodPluginUrl, m_strUploadCtrlServerUrl;

    /// The room.
    std::int32_t m_nDefaultWebLayout = 0, m_nBranding = 0;
    bool m_bPushWebUserCount = false, m_bPushWebUserList = false, m_bFakeUser = false;
    std::int32_t m_nBeginTime = 0, m_nEndTime = 0, m_nEndAlertTimes = 0, m_nEndAlertInterval = 0;
    std::uint32_t m_dwIpadFlags = 0;
    std::int32_t m_nIpadDelay = 0;
    bool m_bRecordEnable = false, m_bRecordAuto = false, m_bRecordWithBroadcast = false, m_bStopActionEnable = false;
    std::string m_strStopAction;
    bool m_bBroadcastEnable = false, m_bBroadcastAuto = false, m_bTextcastImmediate = false;
    std::int32_t m_nLongDelay = 0;
    std::string m_strMeetingUrl, m_strMeetingNumber, m_strMeetingPassword;
    bool m_bTelMeeting = false;
    std::string m_strTelMeetingXml, m_strGlobalPrivilegeXml, m_strLeavingUrl;
    bool m_bMusicEnable = false, m_bCobrowseEnable = false, m_bHongbaoEnable = false;
    std::string m_strMusicUrl, m_strCobrowseFavUrls, m_strHongbaoApi;

    /// The modules.
    bool m_bAudioEnable = false;
    std::int32_t m_nAudioCodec = 0;

    bool m_bVideoEnable = false, m_bAutoFps = false;
    std::int32_t m_nMaxVideoWidth = 0, m_nMaxVideoHeight = 0, m_nMaxVideoFps = 0;
    std::int32_t m_nVideoMaxCount = 4, m_nVideoAlgorithm = 0;
    std::int32_t m_nLogoWidth = 0, m_nLogoHeight = 0;
    std::string m_strLogoData;
    bool isLogoTaken = false, isVideoSyncSeen = false;
    bool hasHardDecoder = false; // the application's: it gets H.264 in place of pictures

    bool m_bDocEnable = false;
    std::int32_t m_nDocMaxCount = 0;
    std::map<std::string, std::string> DocServerSaved;

    bool m_bChatEnable = false, m_bDisableAttendeePrivate = false;
    std::string m_strIcon;

    bool m_bQaEnable = false;
    std::string m_strQaPushUrl;
    std::int32_t m_nQaMinInterval = 0;

    bool m_bVoteEnable = false;
    std::vector<std::string> m_voteRecords;
    bool areTemplatesFetched = false;

    bool m_bAsEnable = false, m_bAsDoubleStream = false, m_bAsAutoScale = false;
    std::int32_t m_nAsMaxFps = 3;

    bool m_bFtEnable = false;
    std::int32_t m_nFtMaxCount = 0, m_nFtMaxSize = 0;

    bool m_bLodEnable = false;
    std::vector<LodRecord> m_lodRecords;
    std::vector<RelayRecord> m_relayRecords;

    std::optional<ConfigOverride> m_pOverride;
};
