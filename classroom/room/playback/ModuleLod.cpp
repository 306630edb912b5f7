#include "classroom/room/playback/ModuleLod.h"

#include "classroom/room/playback/LodId.h"

// The session

void ModuleLod::SetFeature()
{
    const Config &config = room.config;
    UC_LOG(Info,
           "ModuleLod::SetFeature, lodCount = " << config.m_lodRecords.size()
                                                << ", relayCount=" << config.m_relayRecords.size());
    sources.clear();
    for (const LodRecord &file : config.m_lodRecords)
        if (file.codecType == config.m_nAudioCodec)
            sources.push_back(LodId{LOD_SERVER, -1, file.name, file.url}.Make());
    for (const RelayRecord &relay : config.m_relayRecords)
        if (relay.codecType == config.m_nAudioCodec)
            sources.push_back(
                LodId{LOD_RELAY, -1, relay.name, relay.siteId + '*' + relay.confId + '*' + relay.serviceType}.Make());
    UpdateLodResource();
}

void ModuleLod::OnRegisterConfirm(std::uint32_t result, const MeetingResources &records, IFileBlock *given)
{
    ModuleBase::OnRegisterConfirm(result, records, given);
    UC_LOG(Info, "ModuleLod::OnRegisterConfirm, isReady = " << ready << ", server failover = " << failover);
    if (IsReady() && !isBack)
        currentId.clear();
    if (IsReady() && !resources.Find(statusResource))
        resources.SetValue(statusResource, 0, 0);
    UpdateLodResource();
    room.sinks.Tell(&ILodEvent::OnLodJoinConfirm, IsReady());
}

// The items stay, and are reported again when the server has confirmed them.
void ModuleLod::OnUnRegister(std::uint32_t reason)
{
    ModuleBase::OnUnRegister(reason);
    UC_LOG(Info, "ModuleLod::OnUnRegister, nReason = " << reason);
    m_bException = Current() && !isPaused;
    isPlaying = false;
    engine.StopLiveOnDemand(currentId, 0); // nothing is sent any more, but it forgets its file
    for (const LiveodItem &item : std::vector(items))
        if (item.type != LOD_LOCAL)
            room.sinks.Tell(&ILodEvent::OnLodResourceRemove, item.id);
}

int ModuleLod::SendLodData(std::string_view data, std::uint32_t flags) { return SendDataToGroup(flags, data) ? 0 : -1; }

void ModuleLod::OnData(std::uint32_t, UserId sender, std::string_view data)
{
    if (ModulePdu::PeekType(data) == LodCommandPdu::type)
        ModulePdu::Dispatch<LodCommandPdu>(data, [&](const auto &order) { On(sender, order); });
    else if (room.MayOrder(sender))
        engine.ReceivedData(data);
}

// The list

void ModuleLod::UpdateLodResource()
{
    if (!IsReady() || !IsStaff())
        return;
    const auto record = [](File id) { return MeetingResource{.type = sourceResource, .extra = id}; };
    MeetingResourceUpdates additions;
    for (const std::string &id : sources)
        additions.push_back({UT_ADD, record(AddLodItem(id).id)});
    session->UpdateResource(additions);
    for (const LiveodItem &item : std::vector(items)) {
        if (item.type != LOD_LOCAL && !std::ranges::count(sources, item.id)) {
            UpdateResource({UT_REMOVE, record(item.id)});
            RemoveLodItem(item.id);
        }
    }
}

// The one that is there, if any.
LiveodItem &ModuleLod::AddLodItem(File id)
{
    if (const auto known = std::ranges::find(items, id, &LiveodItem::id); known != items.end())
        return *known;
    const LodId parts = LodId::Parse(id);
    return items.emplace_back(LiveodItem{parts.type, id, parts.name});
}

bool ModuleLod::AddLocalLodItem(const std::string &name, const std::string &url)
{
    const std::string id = LodId{LOD_LOCAL, room.users.own.userId, name, url}.Make();
    if (std::ranges::count(items, id, &LiveodItem::id))
        return false;
    Tell(&ILodEvent::OnLodResourceAdd, AddLodItem(id));
    return true;
}

bool ModuleLod::RemoveLodItem(File id)
{
    UC_LOG(Info, "ModuleLod::RemoveLodItem, id = " << id);
    if (const LiveodItem *const item = FindItem(id)) {
        const std::string found = item->id;
        Erase(found);
        room.sinks.Tell(&ILodEvent::OnLodResourceRemove, found);
    }
    return true;
}

void ModuleLod::Erase(std::string id)
{
    std::erase_if(items, [&](const LiveodItem &item) { return item.id == id; });
    if (currentId == id)
        currentId.clear();
}

LiveodItem *ModuleLod::FindItem(File text)
{
    auto found = std::ranges::find(items, text, &LiveodItem::id);
    if (found == items.end())
        found = std::ranges::find(items, text, [](const LiveodItem &item) { return LodUrlPart(item.id); });
    return found != items.end() ? &*found : nullptr;
}

bool ModuleLod::IsOthers(File id) const
{
    const LodId parts = LodId::Parse(id);
    return parts.type == LOD_LOCAL && parts.owner != room.users.own.userId;
}

void ModuleLod::SetParam(const Parameters &wanted)
{
    for (const auto number : {&Parameters::width, &Parameters::height, &Parameters::frameRate})
        if (wanted.*number > 0)
            parameters.*number = wanted.*number;
    parameters.flag = wanted.flag;
}

// Orders

bool ModuleLod::PlayLod(File id, std::uint32_t startTime, std::int32_t playTimes)
{
    UC_LOG(Info, "ModuleLod::PlayLod, id = " << id << ", startTime = " << startTime << ", play times = " << playTimes);
    LiveodItem *const item = FindItem(id);
    if (!item)
        return false;
    item->playTimes = playTimes;
    return CarryOut(
        {LodCommandPdu::Play, item->id, IsOthers(item->id) ? startTime : item->currentTime, std::uint32_t(playTimes)});
}

bool ModuleLod::Ask(LodCommandPdu::Command command, File id, std::uint32_t time)
{
    return id == currentId && Current() && CarryOut({command, id, time, std::uint32_t(Current()->playTimes)});
}

bool ModuleLod::CarryOut(const LodCommandPdu &order)
{
    if (IsOthers(order.id))
        return SendToAll(order);
    switch (order.command) {
    case LodCommandPdu::Play: return engine.StartLiveOnDemand(order.id, order.time, order.playTimes) == UC_OK;
    case LodCommandPdu::Stop: return engine.StopLiveOnDemand(order.id, order.time) == UC_OK;
    case LodCommandPdu::Skip: return engine.SkipLiveOnDemand(order.id, order.time) == UC_OK;
    default: return false;
    }
}

void ModuleLod::On(UserId sender, const LodCommandPdu &order)
{
    UC_LOG(Info, "ModuleLod::recieveLodData, id = " << order.id << ", CMD = " << int(order.command));
    const LodId parts = LodId::Parse(order.id);
    if (order.command == LodCommandPdu::Failed && (sender == parts.owner || room.MayOrder(sender)))
        return room.sinks.Tell(&ILodEvent::OnLodFailed, order.id);
    if (room.MayOrder(sender) && parts.owner == room.users.own.userId
        && (order.command != LodCommandPdu::Play || (parts.type == LOD_LOCAL && !isPlaying)))
        CarryOut(order);
}

// The server's answers

void ModuleLod::OnStartLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t total, std::uint32_t loops,
                                           std::uint32_t position)
{
    UC_LOG(Info, "ModuleLod::OnStartLiveOnDemandConfirm, nResult = " << result << ", strFileUrl = " << file);
    if (result != 0)
        return room.sinks.Tell(&ILodEvent::OnLodFailed, file);
    if (room.users.own.HasRole(ROLE_ORGANIZER))
        resources.SetValue(statusResource, 1, 0);
    LiveodItem *const item = IsOthers(file) ? &AddLodItem(file) : FindItem(file);
    if (!item)
        return;
    currentId = item->id;
    item->totalTime = total;
    item->currentTime = position;
    item->playTimes = std::int32_t(loops);
    isPlaying = true;
    isPaused = m_bException = false;
    Tell(&ILodEvent::OnLodStart, *item);
}

void ModuleLod::OnStopLiveOnDemandConfirm(std::uint32_t result, File file, std::uint32_t played, std::uint32_t total)
{
    UC_LOG(Info, "ModuleLod::OnStopLiveOnDemandConfirm, nResult = " << result << ", strFileUrl = " << file);
    if (file.empty())
        return ExceptionRollback();
    resources.SetValue(statusResource, 0, 0);
    if (Current() && currentId != file)
        return;
    LiveodItem *const known = FindItem(file);
    LiveodItem &item = known ? *known : AddLodItem(file);
    item.totalTime = total;
    item.currentTime = played;
    isPlaying = false;
    isPaused = played != 0;
    currentId = isPaused ? item.id : "";
    const LiveodItem copy = item;
    if (!isPaused && IsOthers(item.id))
        Erase(item.id);
    Tell(isPaused ? &ILodEvent::OnLodPause : &ILodEvent::OnLodStop, copy);
}

// The server says that nothing plays: it has lost what did.
void ModuleLod::ExceptionRollback()
{
    if (!IsStaff() || !Current() || !std::exchange(m_bException, false))
        return;
    UC_LOG(Warn, "ModuleLod::ExceptionRollback: m_pCurItem=" << currentId);
    PlayLod(currentId, Current()->currentTime, Current()->playTimes);
}

void ModuleLod::OnSkipLiveOnDemandConfirm(std::uint32_t, File file, std::uint32_t time)
{
    if (file != currentId || !Current())
        return;
    Current()->currentTime = time;
    isPaused = false;
    Tell(&ILodEvent::OnLodSkip, *Current());
}

void ModuleLod::OnLiveStatus(File file, std::uint32_t position)
{
    if (file != currentId || !Current())
        return;
    Current()->currentTime = position;
    Tell(&ILodEvent::OnLodPlaying, *Current());
}

void ModuleLod::OnFileInit(std::uint32_t result, File file, std::uint32_t total)
{
    UC_LOG(Info,
           "ModuleLod::OnFileInit, nResult=" << result << ", lod strFileUrl=" << file
                                             << ", dwTotalTimeStamp=" << total);
    if (const LiveodItem *const item = result == 0 ? FindItem(file) : nullptr)
        Tell(&ILodEvent::OnLodResourceAdd, *item);
}
