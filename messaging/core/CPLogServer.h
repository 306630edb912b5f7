#pragma once

#include <QLoggingCategory>

/// The engine's log: qCWarning(chirpa, "...") and its siblings. No password, token, key or message text belongs in it.
Q_DECLARE_LOGGING_CATEGORY(chirpa)
