#pragma once

#include "app/common/TextForm.h"
#include "platform/base/DeviceFacts.h"

/// The system that the client runs on.
struct VUDSystemInfo {
    static QString systemName() { return device::systemName(); }
    static QString systemVersion() { return device::systemVersion(); }
    static int iOSVersion() { return int(integerForm(systemVersion())); } ///< the major version: 12 of "12.5"
    static QString deviceCode() { return device::identifier(); }
    static QString localizedModel() { return device::modelName(); }
};
