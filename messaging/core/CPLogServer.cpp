/*
 * Defines the log category once; other sources use its declaration.
 */
#include "messaging/core/CPLogServer.h"

Q_LOGGING_CATEGORY(chirpa, "chirpa")
