#pragma once

#include "classroom/net/http/HttpGetFile.h"
#include "classroom/room/base/RoomBase.h"
#include "classroom/room/base/XmlMessage.h"

/// Reads the conference server's configuration into the room's Config, tells the application's settings and the modules
/// of it, and fetches the three small files that it names.
class ConfigReader final : private IHttpGetFileSink
{
public:
    explicit ConfigReader(RoomBase &room) : room(room) {}
    ~ConfigReader();

    /// An update changes only what may change during a lesson.
    void OnConfigUpdate(std::string_view xml, bool isUpdate);

private:
    void ReadLesson(XmlView conf);
    void ReadRoom(XmlView conf);
    void ReadModules(XmlView conf);
    void ReadVideo(XmlView video);
    void ReadLogo(XmlView logo);
    void ReadRecord(XmlView record);
    void ReadPlayback(XmlView lod, XmlView relay);
    void ReadSharing(XmlView as, XmlView ft);
    void ReadExtras(XmlView conf);

    void RenewFeature(SessionType type) const;
    bool Fetch(IHttpGetFile &download, const std::string &url);
    void OnDownloadResult(int result, IHttpGetFile &download) override;

    RoomBase &room;
    Config &config = room.config;
    Sinks &sinks = room.sinks;
    const CSmartPointer<IHttpGetFile> m_pMusicDownload = CreateHttpGetFile(), m_pLogoDownload = CreateHttpGetFile(),
                                      m_pFavUrlDownload = CreateHttpGetFile();
    bool isFetchingLogo = false;
};
