#pragma once

#include "classroom/media/common/formats.h"

#include <optional>
#include <string>

class CDevice;

enum AvDeviceType : std::uint8_t {
    AV_DEVICE_TYPE_CAMERA,
    AV_DEVICE_TYPE_MIC,
    AV_DEVICE_TYPE_SPEAKER,
    AV_DEVICE_TYPE_OTHER
};

struct DeviceInfo {
    std::string name;
    std::string uniqueName; // what devices are told apart by
};

/// Lists the devices of one type that are there now.
class IAvDeviceEnum
{
public:
    virtual ~IAvDeviceEnum() = default;
    virtual int GetDeviceCount() = 0;
    virtual std::optional<DeviceInfo> GetDeviceInfo(int index) = 0;
};

/// What a device tells the list that it is in.
class IDeviceNotify
{
public:
    virtual void ClearActiveDevice() = 0;
    virtual void OnCaptureParamChanged(CDevice &device) = 0;

protected:
    ~IDeviceNotify() = default;
};

/// A camera, microphone or speaker in its manager's list.
class CDevice
{
public:
    CDevice(AvDeviceType type, DeviceInfo info, IDeviceNotify &notify)
        : type(type), info(std::move(info)), notify(notify)
    {
    }

    AvDeviceType GetDeviceType() const { return type; }
    const std::string &GetName() const { return info.name; }
    const std::string &GetUniqueName() const { return info.uniqueName; }

    bool IsActive() const { return active; }
    /// No other device of the list stays active.
    void SetActive();
    void ClearActive() { active = false; }

    void SetCaptureParam(const CaptureParam &param);
    const CaptureParam &GetCaptureParam() const { return m_CaptureParam; }
    /// Whether the last SetCaptureParam brought another size or rate.
    bool IsParamChanged() const { return paramChanged; }

    bool usable = true;

private:
    const AvDeviceType type;
    const DeviceInfo info;
    IDeviceNotify &notify;
    bool active = false;
    CaptureParam m_CaptureParam;
    bool paramChanged = false;
};
