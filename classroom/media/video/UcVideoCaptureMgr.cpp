/*
 * Gives each camera one CaptureSink, made for its first consumer and erased with its last, so that
 * several consumers share one capture. The key is the address of the device, not its name, so Stop
 * must get the same object as StartCapture. Erasing a sink runs its destructor, which stops the
 * camera.
 */
#include "classroom/media/video/UcVideoCaptureMgr.h"

#include "classroom/base/LogWrapper.h"

bool CUcVideoCaptureMgr::StartCapture(const CDevice &camera, IVideoDataSink &consumer, const CaptureParam &param,
                                      bool widescreen)
{
    const std::string &name = camera.GetUniqueName();
    UC_LOG(Info,
           " CUcVideoCaptureMgr::StartCapture(" << name << " " << param.width << "," << param.height
                                                << " ) this=" << this);
    if (name.empty()
        || (camera.GetDeviceType() != AV_DEVICE_TYPE_CAMERA && camera.GetDeviceType() != AV_DEVICE_TYPE_OTHER))
        return false;
    CaptureSink *sink = Find(&camera);
    const bool wasRunning = sink;
    if (!sink) {
        auto m_pVideoOperate = createOperate();
        UC_CHECK(m_pVideoOperate, false);
        sink = &sinks.try_emplace(&camera, std::move(m_pVideoOperate)).first->second;
        // Only a new sink takes this setting; a running one keeps its own until SetWidescreen is
        // called.
        sink->SetWidescreen(widescreen);
    }
    // Added before Run, so that the consumer misses no frame of a camera that starts here.
    sink->AddExternalSink(consumer);
    if (sink->Run(name, camera.GetCaptureParam(), param))
        return true;
    // Run has stopped any earlier capture by now, so the sink goes, along with the consumers that
    // it had before.
    sinks.erase(&camera);
    UC_LOG(Error,
           " CUcVideoCaptureMgr::StartCapture(" << name << (wasRunning ? " ) failed(111)." : " ) failed(222).")
                                                << " this=" << this);
    return false;
}

void CUcVideoCaptureMgr::Stop(const CDevice &camera, IVideoDataSink &consumer)
{
    UC_LOG(Info, " CUcVideoCaptureMgr::Stop(" << camera.GetUniqueName() << " ). this=" << this);
    // Only the number of consumers left decides: a consumer that was not added stops nothing while
    // others remain.
    if (CaptureSink *sink = Find(&camera); sink && sink->RemoveExternalSink(consumer) == 0)
        sinks.erase(&camera);
}

void CUcVideoCaptureMgr::SetWidescreen(const CDevice *camera, bool on)
{
    if (CaptureSink *sink = Find(camera))
        sink->SetWidescreen(on);
}

void CUcVideoCaptureMgr::ForceKey(const CDevice *camera, bool withParameterSets)
{
    UC_LOG(Info, "CUcVideoCaptureMgr::ForceKey, bAvc=" << withParameterSets << " this=" << this);
    if (CaptureSink *sink = Find(camera))
        sink->ForceKey(withParameterSets);
}

CaptureSink *CUcVideoCaptureMgr::Find(const CDevice *camera)
{
    const auto found = sinks.find(camera);
    return found == sinks.end() ? nullptr : &found->second;
}
