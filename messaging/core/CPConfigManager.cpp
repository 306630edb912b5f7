/*
 * Holds the one configuration object, made at the first call, even when threads race.
 */
#include "messaging/core/CPConfigManager.h"

CPConfigManager &CPConfigManager::shareManager()
{
    static CPConfigManager manager;
    return manager;
}
