#pragma once

#include "classroom/media/devices/Device.h"

#include <memory>
#include <vector>

/// Hears of the devices that come and go. `count` is how many there are; a device that goes lives until the call ends.
class CUcDeviceManagerSink
{
public:
    virtual void OnDeviceAddNotice(CDevice &device, int count) = 0;
    virtual void OnDeviceRemoveNotice(CDevice &device, int count) = 0;
    virtual void OnDeviceParamChanged(CDevice &) {}

protected:
    ~CUcDeviceManagerSink() = default;
};

/// The devices of one type. A device keeps its record for as long as it is there. For the engine's main thread.
class CUcDeviceManager final : private IDeviceNotify
{
public:
    enum class Change { Arrival, Removal };

    /// Without an enumerator there are no devices.
    CUcDeviceManager(AvDeviceType type, std::unique_ptr<IAvDeviceEnum> enumerator, CUcDeviceManagerSink &sink);

    /// Fills the list without notices, up to the first device that cannot be described.
    void Init();
    void DeInit();
    void RefreshDevices();
    void OnDeviceChanged(const DeviceInfo &info, Change change, int count);
    void RemoveDevice(const std::string &uniqueName);
    void ReleaseEnum() { enumerator.reset(); }

    int DeviceCount() const { return int(m_listDevice.size()); }
    CDevice *GetDevice(int index) const;
    CDevice *GetActiveDevice() const;
    CDevice *FindDevice(const std::string &uniqueName) const;
    /// The first usable device after this one, or from the start for null.
    CDevice *GetNextDevice(const CDevice *current) const;
    /// -1 for one that is not listed.
    int GetDeviceIndex(const CDevice *device) const;

private:
    void ClearActiveDevice() override;
    void OnCaptureParamChanged(CDevice &device) override { sink.OnDeviceParamChanged(device); }
    CDevice &Add(const DeviceInfo &info);

    const AvDeviceType m_deviceType;
    std::unique_ptr<IAvDeviceEnum> enumerator;
    CUcDeviceManagerSink &sink;
    bool initialized = false;
    std::vector<std::unique_ptr<CDevice>> m_listDevice;
};
