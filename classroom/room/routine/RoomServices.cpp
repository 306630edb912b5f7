/*
 * Makes the clients for red envelopes and uploads and turns broadcast XML about envelopes and tips
 * into application events. The meeting creates both clients with this object as their sink, so
 * their answers arrive at its overrides. The envelope client is made at the join, the upload
 * service not before the first upload.
 */
#include "classroom/room/routine/RoomServices.h"

void RoomServices::OnJoin()
{
    if (!room.config.m_strHongbaoApi.empty())
        hongbao = room.GetMeeting().CreateHongbao(room.config.m_strHongbaoApi, *this);
}

void RoomServices::Reset()
{
    hongbao.reset();
    uploads.reset();
}

void RoomServices::OnBroadMsgEx(const std::string &xml)
{
    const XmlDocument document(xml);
    if (!document)
        UC_LOG(Warn, "RoomImpl::OnBroadMsgEx: parse xml error! length=" << xml.size() << " this=" << this);
    for (const XmlView batch : document.children("broadmessage")) {
        for (const XmlView envelope : batch.children("hongbao"))
            OnEnvelope(envelope);
        for (const XmlView tip : batch.children("tip"))
            sinks.Tell(
                &Event::OnTipNotify,
                TipEntry{tip.number<UserId>("userid"), tip.attribute("username"), tip.number<std::uint32_t>("amount")},
                tip.number<std::uint32_t>("total"));
    }
}

void RoomServices::OnEnvelope(XmlView envelope)
{
    CHongbaoInfo info;
    info.id = envelope.attribute("id");
    info.userId = envelope.number<UserId>("userid");
    info.userName = envelope.attribute("username");
    info.type = envelope.number("hongbaotype");
    info.toUserId = envelope.number<UserId>("touser");
    info.toUserName = envelope.attribute("tousername");
    info.comment = envelope.attribute("comment");
    // For a grab the userid and username attributes describe the one who grabbed, so of info only
    // the id and the type are passed on. An envelope of another type than these two is ignored.
    const CGrabInfo grab{info.userId, info.userName, envelope.number("time"), envelope.number<std::uint32_t>("amount")};
    if (envelope.attribute("type") == "create")
        sinks.Tell(&Event::OnHongbaoComing, info);
    else if (envelope.attribute("type") == "grab")
        sinks.Tell(&Event::OnHongbaoGrabbed, info.id, grab, info.type);
}

// The service is made for one conference, which the meeting knows only from the join on.
bool RoomServices::UploadDocument(const std::string &path)
{
    // Made once and kept until Reset. Before a join the pointer stays null, and the next step
    // answers false.
    if (!uploads && room.IsJoined())
        uploads = room.GetMeeting().CreateUploadService(room.config.m_strUploadCtrlServerUrl, *this);
    return uploads && uploads->Upload(path, 1, true, "") == UC_OK;
}

// Progress goes to the log only; the application is not told.
void RoomServices::OnUploadStatus(const std::string &path, int status, int percentage)
{
    UC_LOG(Info,
           "RoomImpl::OnUploadStatus: strFileName=" << path << ", nStatus=" << status << ", percent=" << percentage);
}
