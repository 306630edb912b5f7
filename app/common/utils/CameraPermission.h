#pragma once

#include <QObject>

/// Whether the camera may be used; when not, the student is asked to allow it in the system's settings. Without any
/// camera the answer is yes. The lead stands before that request.
[[nodiscard]] bool checkCameraPermission(QObject *asker, const QString &lead = {});
