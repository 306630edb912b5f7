#include "classroom/room/routine/RoomMessages.h"

#include "classroom/room/audio/ModuleAudio.h"
#include "classroom/room/video/ModuleVideo.h"

#include <ctime>

namespace {

constexpr std::uint32_t extendedEjection = 0x10001;

// An operation that browsers do not know is sent all the same, as an empty document.
std::string forBrowsers(ControlOperation operation, const std::string &sender)
{
    XmlElement ems("ems");
    switch (operation) {
    case CONTROL_FORBID_CHAT:
    case CONTROL_ALLOW_CHAT:
        ems.attribute("type", "muteChat").attribute("on", int(operation == CONTROL_FORBID_CHAT));
        break;
    case CONTROL_USE_CLIENT: ems.attribute("type", "useClient").attribute("sender", sender); break;
    case CONTROL_EJECT:
    case CONTROL_EJECT_EX: ems.attribute("type", "ejectUser").attribute("reason", "byClient"); break;
    case CONTROL_INVITE_WEB_MIC:
    case CONTROL_CLOSE_WEB_MIC:
        ems.attribute("type", "webAudio").attribute("sender", sender);
        ems.attribute("cmd", operation == CONTROL_INVITE_WEB_MIC ? "invite" : "close");
        break;
    default: return XmlElement::declaration();
    }
    return ems.printDeclared();
}

} // namespace

// Sending

bool RoomMessages::ControlUser(ControlOperation operation, UserId target)
{
    if (!room.IsJoined())
        return false;
    UC_LOG(Info, "RoomImpl::ControlUser: op=" << operation << ", dstUser=" << target << " this=" << this);
    if (target == 0)
        return room.SendToAll(DATA_CODED, ModulePdu::Encode(RoomAvCtrlPdu{operation}));
    const UserInfo *const user = room.users.Find(target);
    return user && (user->HasRole(ROLE_WEB) ? ControlWebUser(operation, target) : ControlClient(operation, target));
}

bool RoomMessages::ControlWebUser(ControlOperation operation, UserId target)
{
    const bool isSent = room.SendToUser(target, DATA_XML, forBrowsers(operation, room.users.own.name));
    if (operation == CONTROL_EJECT_EX)
        EjectForGood(target);
    return isSent;
}

bool RoomMessages::ControlClient(ControlOperation operation, UserId target)
{
    switch (operation) {
    case CONTROL_OPEN_MIC:
    case CONTROL_CLOSE_MIC:
    case CONTROL_OPEN_CAMERA:
    case CONTROL_CLOSE_CAMERA:
    case CONTROL_FORBID_CHAT:
    case CONTROL_ALLOW_CHAT:
    case CONTROL_PUT_IN_ORDER:
    case CONTROL_TAKE_OUT_OF_ORDER:
        return room.SendToUser(target, DATA_CODED, ModulePdu::Encode(RoomAvCtrl2Pdu{operation, target}));
    case CONTROL_EJECT: return room.GetMeeting().EjectUser(std::uint64_t(target)) == UC_OK;
    case CONTROL_EJECT_EX: return EjectForGood(target);
    default: return false;
    }
}

bool RoomMessages::EjectForGood(UserId target)
{
    return room.GetMeeting().EjectUserEx(std::uint64_t(target), extendedEjection) == UC_OK;
}

bool RoomMessages::PublishNotifyMsg(const std::string &text, bool isMarked)
{
    XmlElement ems("ems");
    ems.attribute("type", "publicMsg").attribute("sender", room.users.own.name);
    ems.attribute("time", std::uint32_t(std::time(nullptr))).text(text);
    return room.SendToAll(isMarked ? DATA_XML | DATA_MARK_BIT : DATA_XML, ems.printDeclared(), true);
}

bool RoomMessages::HandDown(bool ofAll)
{
    return ofAll ? ControlUser(CONTROL_ALL_HANDS_DOWN, 0) : IsHandUp() && room.SetMyStatusBits(STATUS_HAND_UP, false);
}

// Receiving

void RoomMessages::OnData(std::uint32_t flags, UserId sender, bool isToAll, std::string_view data)
{
    if (flags & DATA_XML_BIT)
        OnXml(sender, XmlDocument(data).child("ems"));
    else if (room.MayOrder(sender))
        ModulePdu::Dispatch<RoomAvCtrlPdu, RoomAvCtrl2Pdu, RoomQueryUserLogPdu>(data, [&](const auto &payload) {
            On({sender, isToAll}, payload);
        });
}

void RoomMessages::OnXml(UserId sender, XmlView ems)
{
    const std::string type = ems.attribute("type");
    const UserId named = ems.number("senderId", sender);
    UC_LOG(Info, "RoomImpl::OnUnicast: ems type=" << type << ", sender=" << sender << " this=" << this);
    // Nobody answers for another; only the server does, for those in a browser.
    if (type == "rollCall2Ack" && ems.has("senderId") && (named == sender || sender == 0))
        return rollcall.OnAnswer(named);
    if (!room.MayOrder(sender))
        return;
    if (type == "publicMsg" && !ems.text().empty())
        room.sinks.Tell(&IRoomEvent::OnRoomBroadcastMsg, ems.text());
    else if (type == "rollCall" || type == "rollCall2")
        rollcall.OnCall(type == "rollCall" ? sender : named, ems.number("timeout"));
}

void RoomMessages::On(Origin origin, const RoomAvCtrlPdu &control)
{
    const ModuleBase *const documents = room.FindModule(SESSION_DOC);
    const UserId target = documents ? documents->GetNodeUserId(control.target) : 0;
    // A node that is not known is not everybody.
    if (target != 0 || control.target == 0)
        On(origin, RoomAvCtrl2Pdu{control.operation, target});
}

void RoomMessages::On(Origin origin, const RoomAvCtrl2Pdu &control)
{
    const auto operation = ControlOperation(control.operation);
    UC_LOG(Info,
           "PDU_TYPE_ROOM_AV_CTRL, op=" << operation << ", target=" << control.target << ", sender=" << origin.sender);
    if (control.target == 0 && operation == CONTROL_CLOSE_MIC && !room.users.own.HasRole(ROLE_LEADER))
        ControlDevice(operation);
    else if (control.target == 0 && operation == CONTROL_ALL_HANDS_DOWN)
        HandDown(false);
    else if (control.target != 0 && control.target == room.users.own.userId)
        Obey(origin, operation);
}

void RoomMessages::Obey(Origin origin, ControlOperation operation)
{
    switch (operation) {
    case CONTROL_OPEN_MIC:
    case CONTROL_OPEN_CAMERA:
        if (!origin.isToAll && room.users.HasRole(origin.sender, ROLE_LEADER))
            ControlDevice(operation);
        break;
    case CONTROL_CLOSE_MIC:
    case CONTROL_CLOSE_CAMERA: ControlDevice(operation); break;
    case CONTROL_FORBID_CHAT:
    case CONTROL_ALLOW_CHAT: room.SetMyStatusBits(STATUS_CHAT_FORBIDDEN, operation == CONTROL_FORBID_CHAT); break;
    case CONTROL_PUT_IN_ORDER: SetMyOrder(room.GetServerTime()); break;
    case CONTROL_TAKE_OUT_OF_ORDER: SetMyOrder(0); break;
    default: break;
    }
}

void RoomMessages::ControlDevice(ControlOperation operation)
{
    // An order may come before their sessions do, and then waits with them.
    room.module<ModuleAudio>();
    room.module<ModuleVideo>();
    room.ForEachModule([&](ModuleBase &module) { module.OnDeviceControl(operation); });
}

void RoomMessages::SetMyOrder(std::uint32_t order)
{
    room.users.own.order = order;
    room.GetMeeting().SetUserSort(order, std::uint64_t(room.users.own.userId));
}

void RoomMessages::On(Origin, const RoomQueryUserLogPdu &query)
{
    using Query = RoomQueryUserLogPdu;
    const UserInfo &own = room.users.own;
    UC_LOG(Info,
           "Room.OnReceiveData: type=PDU_TYPE_ROOM_QUERY_USER_LOG, type=" << query.whom << ", xml=" << query.target
                                                                          << ",myRole=" << own.role);
    if ((query.whom == Query::Organizers && own.HasRole(ROLE_ORGANIZER))
        || (query.whom == Query::Presenters && own.HasRole(ROLE_PRESENTER))
        || (query.whom == Query::ByName && own.name == query.target)
        || (query.whom == Query::ById && own.userId == LeadingNumber(query.target)) || query.whom == Query::Everybody
        || query.whom == Query::EverybodyToo)
        room.sinks.Tell(&IRoomEvent::OnRoomSendLog);
}
