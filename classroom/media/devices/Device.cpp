/*
 * Holds a device's active mark and capture parameters; only an active device tells its list of new
 * parameters.
 */
#include "classroom/media/devices/Device.h"

#include "classroom/base/LogWrapper.h"

void CDevice::SetActive()
{
    // This clears the marks of the whole list, this device's too, so its own is set afterwards.
    notify.ClearActiveDevice();
    active = true;
}

void CDevice::SetCaptureParam(const CaptureParam &param)
{
    UC_LOG(Info,
           "CDevice::SetCaptureParam width=" << m_CaptureParam.width
                                             << ",m_CaptureParam.Height=" << m_CaptureParam.height << " this=" << this);
    paramChanged = !param.SameSizeAndRate(m_CaptureParam);
    m_CaptureParam = param;
    if (active)
        notify.OnCaptureParamChanged(*this);
}
