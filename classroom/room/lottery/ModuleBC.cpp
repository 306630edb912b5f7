#include "classroom/room/lottery/ModuleBC.h"

void ModuleBC::OnData(std::uint32_t flags, UserId sender, std::string_view data)
{
    if (!room.MayOrder(sender))
        return;
    if (flags & DATA_XML_BIT)
        return OnXml(XmlDocument(data).child("ems"));
    const auto lottery = ModulePdu::Decode<LotteryPdu>(data);
    if (!lottery || lottery->command < LOTTERY_BEGINS || lottery->command > LOTTERY_CANCELLED)
        return;
    // The server tells one who is back how things stand, which he may know.
    if (std::exchange(lastLottery, data) == data && isBack && sender == 0)
        return;
    UC_LOG(Info, "ModuleBC::ReceiveData: PDU_TYPE_BC_LOTTERY, cmd=" << int(lottery->command) << " this=" << this);
    room.sinks.Tell(&IRoomEvent::OnLottery, lottery->command, lottery->command == LOTTERY_ENDS ? lottery->winners : "");
}

void ModuleBC::OnXml(XmlView ems)
{
    if (ems.attribute("type") == "publicMsg")
        room.sinks.Tell(&IRoomEvent::OnRoomBroadcastMsg, ems.text());
    else if (ems.attribute("type") == "feedback")
        UC_LOG(Warn, "ModuleBC::ReceiveData: feedback, value=" << ems.number("value") << " this=" << this);
}
