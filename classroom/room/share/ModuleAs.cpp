/*
 * Runs the session of the shared desktop: finds or makes the channel for the screens, starts and
 * ends the own share, and follows those of others. sharer tells who shares, sender exists while
 * the own desktop is shared, and receiver is made when the sharer's description arrives. Commands
 * go over the default channel, screens over m_AsChannel. Incoming data is dispatched by type to an
 * On overload: a begin sets the sharer, a description makes the receiver, and frames then go to
 * it.
 */
#include "classroom/room/share/ModuleAs.h"

#include "classroom/room/share/AsEvent.h"
#include "classroom/room/share/AsReceiver.h"
#include "classroom/room/share/AsSender.h"

ModuleAs::ModuleAs(RoomBase &room) : ModuleBase(room) {}

ModuleAs::~ModuleAs() = default;

// The session

void ModuleAs::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleAS::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    // A channel is made only when there is none to join. OnUpdateResource joins the new one when
    // it shows up among the resources.
    if (IsReady() && !JoinAsChannel()
        && !UpdateResource({UT_ADD, {RESOURCE_CHANNEL, std::string(screenChannel), 0, 0}}))
        UC_LOG(Warn, "ModuleAs.OnRegisterConfirm: CreateAsChannel fail!");
    room.sinks.Tell(&IAsEvent::OnAsJoinConfirm, IsReady());
}

void ModuleAs::OnUpdateResource(const MeetingResourceUpdates &updates)
{
    ModuleBase::OnUpdateResource(updates);
    JoinAsChannel();
}

// False when there is none.
bool ModuleAs::JoinAsChannel()
{
    const auto channel = resources.FindByName(screenChannel);
    m_AsChannel = channel ? channel->value : 0;
    if (channel && !UpdateResource({UT_JOIN_CHANNEL, *channel}))
        UC_LOG(Warn, "ModuleAs.OnRegisterConfirm: JoinAsChannel fail!");
    // True even when the join failed: the channel exists, and false would make OnRegisterConfirm
    // create another.
    return channel.has_value();
}

// A share that outlasts the loss is announced again after the rejoin.
void ModuleAs::OnUnRegister(std::uint32_t reason)
{
    ModuleBase::OnUnRegister(reason);
    m_AsChannel = 0;
    if (sharer || receiver)
        WhenEnded();
}

// Sharing

bool ModuleAs::AsBegin(bool isSecondForm)
{
    const UserId own = room.users.own.userId;
    if (!MayBegin(own) || !SendCommand(isSecondForm ? AS_CMD_BEGIN_2 : AS_CMD_BEGIN))
        return false;
    // m_AsChannel is read at each send. While it is 0 the error makes AsSender repeat its payload,
    // so a share may begin before the channel is there.
    const auto send = [this](std::uint32_t flags, std::string_view payload) {
        return m_AsChannel ? SendData(m_AsChannel, flags, payload) : int(UC_ERROR_NOT_AVAILABLE);
    };
    // A second begin sends the command again but keeps the running sender and its encoder.
    if (!sender)
        sender = std::make_unique<AsSender>(room.sinks, room.config.m_nAsMaxFps, room.config.m_bAsAutoScale, send);
    WhenBegun(own);
    return true;
}

bool ModuleAs::AsEnd()
{
    UC_LOG(Info, "ModuleAs::AsEnd: owner is " << (sender ? "mine." : "not mine!"));
    // Somebody else's share is only asked to end; the state here changes when his end command
    // arrives.
    if (!sender)
        return SendCommand(AS_CMD_NOTIFY_END);
    // The result is ignored, so the own share ends here even if the others cannot be told.
    SendCommand(AS_CMD_END);
    WhenEnded();
    return true;
}

bool ModuleAs::SendCommand(AsCommand command)
{
    return IsReady() && SendData(m_defChan4All, pdu_as_cmd::flags, ModulePdu::Encode(pdu_as_cmd{command})) == UC_OK;
}

void ModuleAs::ForceKeyFrame()
{
    if (sender)
        sender->ForceKeyFrame();
}

void ModuleAs::OnChannelSubscribe(bool noSubscriber, std::uint32_t)
{
    // A receiver takes nothing before a key frame, so a new subscriber would otherwise see no
    // picture until the next one.
    if (!noSubscriber)
        ForceKeyFrame();
}

void ModuleAs::WhenBegun(UserId user)
{
    // A repeated begin from the same sharer keeps the receiver, because his running sender does
    // not send its description again.
    if (!IsSharer(user))
        receiver.reset();
    sharer = user;
    room.sinks.Tell(&IAsEvent::OnAsBegin, user ? user : -1);
}

void ModuleAs::WhenEnded()
{
    // All three are reset before the application is told, so it may begin a new share from within
    // OnAsEnd.
    sender.reset();
    receiver.reset();
    sharer.reset();
    room.sinks.Tell(&IAsEvent::OnAsEnd);
}

// Receiving

bool ModuleAs::IsHardware()
{
    return room.config.hasHardDecoder && room.sinks.Ask(&IAsEvent::TakesEncodedFrames).value_or(true);
}

void ModuleAs::OnData(std::uint32_t, UserId from, std::string_view data)
{
    ModulePdu::Dispatch<pdu_as_data, pdu_as_info, pdu_as_cmd>(data, [&](const auto &payload) { On(from, payload); });
}

void ModuleAs::On(UserId from, const pdu_as_cmd &order)
{
    UC_LOG(Info, "ModuleAs::recieveAsCmd: command = " << int(order.command) << ", sender = " << from);
    const bool isBegin = order.isBegin() && MayBegin(from);
    // A permitted begin ends the own share first, so the application hears OnAsEnd before
    // OnAsBegin.
    if (sender && (isBegin || (order.command == AS_CMD_NOTIFY_END && room.MayOrder(from))))
        AsEnd();
    if (isBegin)
        WhenBegun(from);
    else if (order.command == AS_CMD_END && !sender && (IsSharer(from) || from == 0))
        WhenEnded();
}

void ModuleAs::On(UserId from, const pdu_as_info &description)
{
    constexpr std::uint32_t longestSide = 16384;
    // This may call the application, which can begin or end a share while it answers. The sharer
    // is therefore checked only afterwards, and the same holds for receiver when a frame comes.
    const bool isHardware = IsHardware();
    if (!IsSharer(from) || description.width > longestSide || description.height > longestSide)
        return;
    UC_LOG(Info,
           "ModuleAs::recieveAsCmd: PDU_TYPE_AS_INFO, fps=" << int(description.frameRate) << ",w=" << description.width
                                                            << ",h=" << description.height);
    // A new description replaces the receiver with its queue and decoder, so decoding starts over
    // at the next key frame.
    receiver = std::make_unique<AsReceiver>(room.sinks, description);
    if (isHardware)
        room.sinks.Tell(&IAsEvent::OnAsData, media::asBytes(description.record), int(description.width),
                        int(description.height));
}

void ModuleAs::On(UserId from, const pdu_as_data &data)
{
    const bool isHardware = IsHardware();
    if (!receiver || !IsSharer(from))
        return;
    if (isHardware)
        receiver->PassOn(data.key, media::asBytes(data.frame.FlattenPackage()));
    else
        receiver->Decode(data.key, data.frame.FlattenPackage());
}
