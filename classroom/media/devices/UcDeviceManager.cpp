/*
 * Keeps the list of devices of one type in step with the system, either by a full comparison in
 * RefreshDevices or by single arrivals and removals in OnDeviceChanged. The unique name decides
 * whether two descriptions mean the same device, so a device that stays keeps its object, its
 * active mark and its parameters. Init fills the list silently, and RefreshDevices does nothing
 * until Init has got through. The list owns the devices: a pointer handed out is good only until
 * its entry is erased.
 */
#include "classroom/media/devices/UcDeviceManager.h"

#include "classroom/base/LogWrapper.h"

#include <algorithm>
#include <span>

namespace {

CDevice *first(const auto &devices, auto fits)
{
    const auto found = std::ranges::find_if(devices, [&](const auto &device) { return fits(*device); });
    return found == devices.end() ? nullptr : found->get();
}

} // namespace

CUcDeviceManager::CUcDeviceManager(AvDeviceType type, std::unique_ptr<IAvDeviceEnum> enumerator,
                                   CUcDeviceManagerSink &sink)
    : m_deviceType(type), enumerator(std::move(enumerator)), sink(sink)
{
    UC_LOG(Info, "CUcDeviceManager::CUcDeviceManager, deviceType=" << type << " this=" << this);
}

void CUcDeviceManager::Init()
{
    UC_LOG(Info, "CUcDeviceManager::Init() this=" << this);
    if (initialized)
        return;
    // Without an enumerator the count is 0, so the list stays empty and Init still succeeds.
    for (int index = 0, count = enumerator ? enumerator->GetDeviceCount() : 0; index < count; ++index) {
        const auto info = enumerator->GetDeviceInfo(index);
        // `initialized` stays false: the devices listed so far remain, refreshes are ignored, and
        // a later Init starts over, with FindDevice keeping out duplicates.
        if (!info)
            return;
        UC_LOG(Info,
               "device type=" << m_deviceType << ",device " << index << " : name:" << info->name
                              << ",guid:" << info->uniqueName);
        if (!FindDevice(info->uniqueName))
            Add(*info);
    }
    initialized = true;
}

void CUcDeviceManager::DeInit()
{
    UC_LOG(Info, "CUcDeviceManager::DeInit() this=" << this);
    m_listDevice.clear();
    initialized = false;
}

void CUcDeviceManager::RefreshDevices()
{
    if (!initialized)
        return;
    UC_LOG(Info, "CUcDeviceManager::RefreshDevices() this=" << this);
    std::vector<DeviceInfo> present;
    // Unlike in Init, a device without a description is skipped and does not end the loop. If it
    // was listed, it counts as gone.
    for (int index = 0, count = enumerator ? enumerator->GetDeviceCount() : 0; index < count; ++index)
        if (auto info = enumerator->GetDeviceInfo(index))
            present.push_back(std::move(*info));

    // All notices of this round carry the final count: when two devices join three old ones, both
    // notices say 5.
    const int count = int(present.size());
    for (const DeviceInfo &info : present)
        if (!FindDevice(info.uniqueName))
            sink.OnDeviceAddNotice(Add(info), count);

    // Devices that are still present move to the front in their old order, the others to the back.
    // Those are taken out before the notices, so the sink sees a list without them, while
    // `removed` keeps them alive until the end of the call.
    const auto gone = std::ranges::stable_partition(m_listDevice, [&](const auto &device) {
        return std::ranges::count(present, device->GetUniqueName(), &DeviceInfo::uniqueName) > 0;
    });
    const std::vector removed(std::move_iterator(gone.begin()), std::move_iterator(gone.end()));
    m_listDevice.erase(gone.begin(), gone.end());
    for (const auto &device : removed)
        sink.OnDeviceRemoveNotice(*device, count);
}

void CUcDeviceManager::OnDeviceChanged(const DeviceInfo &info, Change change, int count)
{
    UC_LOG(Info,
           "CUcDeviceManager::OnDeviceChanged ChangeMode=" << change << " devicename=" << info.name
                                                           << " this=" << this);
    CDevice *listed = FindDevice(info.uniqueName);
    if (change == Change::Arrival && !listed)
        sink.OnDeviceAddNotice(Add(info), count);
    if (change == Change::Removal && listed) {
        // The notice comes first, because RemoveDevice destroys the device that it refers to.
        sink.OnDeviceRemoveNotice(*listed, count);
        RemoveDevice(info.uniqueName);
    }
}

void CUcDeviceManager::RemoveDevice(const std::string &uniqueName)
{
    UC_LOG(Info, "CUcDeviceManager::RemoveDevice szUniqueName=" << uniqueName << " this=" << this);
    // An unknown name gives null, null gives -1, and nothing is erased.
    if (const int index = GetDeviceIndex(FindDevice(uniqueName)); index >= 0)
        m_listDevice.erase(m_listDevice.begin() + index);
}

CDevice *CUcDeviceManager::GetDevice(int index) const
{
    return index >= 0 && index < DeviceCount() ? m_listDevice[index].get() : nullptr;
}

CDevice *CUcDeviceManager::GetActiveDevice() const
{
    return first(m_listDevice, [](const CDevice &device) { return device.IsActive(); });
}

CDevice *CUcDeviceManager::FindDevice(const std::string &uniqueName) const
{
    return first(m_listDevice, [&](const CDevice &device) { return device.GetUniqueName() == uniqueName; });
}

CDevice *CUcDeviceManager::GetNextDevice(const CDevice *current) const
{
    // Null gives -1 + 1 = 0, a search from the start. A device that is not listed gives 0 as well,
    // and the next check tells the two apart.
    const int passed = GetDeviceIndex(current) + 1;
    if (current && passed == 0)
        return nullptr;
    return first(std::span(m_listDevice).subspan(passed), [](const CDevice &device) { return device.usable; });
}

int CUcDeviceManager::GetDeviceIndex(const CDevice *device) const
{
    const auto found = std::ranges::find_if(m_listDevice, [&](const auto &listed) { return listed.get() == device; });
    return found == m_listDevice.end() ? -1 : int(found - m_listDevice.begin());
}

void CUcDeviceManager::ClearActiveDevice()
{
    for (const auto &device : m_listDevice)
        device->ClearActive();
}

CDevice &CUcDeviceManager::Add(const DeviceInfo &info)
{
    // The base is private, so the conversion has to happen here; inside make_unique it would not
    // be accessible.
    IDeviceNotify &notify = *this;
    return *m_listDevice.emplace_back(std::make_unique<CDevice>(m_deviceType, info, notify));
}
