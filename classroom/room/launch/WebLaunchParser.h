#pragma once

#include "classroom/net/http/HttpGetFile.h"
#include "classroom/room/base/Sinks.h"
#include "classroom/room/launch/launchTexts.h"
#include "classroom/room/web/IWebServiceAccess.h"

/// Turns a launch code, launch parameters or an INI text into the launch values of the configuration. What these accept
/// ends in one OnRoomConnect or OnUpgradeNotify, unless another launch takes its place.
class WebLaunchParser final : private IWebServiceAccessSink, private IHttpGetFileSink
{
public:
    WebLaunchParser(Config &config, Sinks &sinks) : config(config), sinks(sinks) {}
    ~WebLaunchParser() { Stop(); }

    bool ParseWithLaunchCode(const std::string &code);
    bool ParseWithLaunchParam(const std::string &api, std::uint64_t siteId, const std::string &eventId,
                              std::uint64_t userId);
    /// Reports inside the call.
    bool ParseWithINI(const std::string &text);
    /// Ends the launch that is under way, without a report.
    void Stop();

private:
    bool Ask(const LaunchCode &event);
    void OnPostMessageResult(int result, const std::string &id, const std::string &reply) override;
    void OnDownloadResult(int result, IHttpGetFile &download) override;
    void CheckVersion(std::string_view versionFile);
    void OnWebLaunch(bool success, const std::string &reason);
    void SaveSettings();
    [[nodiscard]] bool IsPhone() { return sinks.SettingQuery("app.platform") == "phone"; }

    Config &config;
    Sinks &sinks;
    const std::unique_ptr<IWebServiceAccess> m_pWebService = CreateWebServiceAccess();
    const CSmartPointer<IHttpGetFile> m_pIniDownload = CreateHttpGetFile();
    std::string m_strLaunchIni;
};
