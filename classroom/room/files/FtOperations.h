#pragma once

#include "classroom/room/files/ModuleFt.h"

/// File transfer in IRoutine.
class FtOperations : ModuleOperations<ModuleFt>
{
public:
    /// The handle comes with OnFtFileNotify.
    bool FtSendFile(Text path) { return module().SendFile(path); }
    bool FtReceiveFile(std::uint32_t handle, Text path) { return module().ReceiveFile(handle, path); }
    bool FtCancelFile(std::uint32_t handle) { return module().CancelFile(handle); }
    /// Withdraws it. That is for its sender and for the staff.
    bool FtNotifyFile(std::uint32_t handle) { return module().NotifyFileEnd(handle); }
    bool FtNotifyFile2(std::uint32_t handle) { return FtNotifyFile(handle); }

protected:
    ~FtOperations() = default;
};
