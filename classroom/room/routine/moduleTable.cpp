/*
 * Finds the module for a session type by comparing it with the sessionType of each class listed in
 * ModuleOf; a module missing from that list is not found.
 */
#include "classroom/room/routine/moduleTable.h"

#include "classroom/room/routine/AllModuleOperations.h"

namespace {

template <class... Modules>
ModuleBase *oneOf([[maybe_unused]] SessionType type, [[maybe_unused]] RoomBase &room)
{
    // Only a matching class evaluates room.module, so asking for one module does not make the
    // others.
    ModuleBase *found = nullptr;
    ((found = Modules::sessionType == type ? &room.module<Modules>() : found), ...);
    return found;
}

} // namespace

ModuleBase *ModuleOf(SessionType type, RoomBase &room)
{
    return oneOf<ModuleAudio, ModuleVideo, ModuleAs, ModuleLod, ModuleChat, ModuleDoc, ModuleQa, ModuleVote, ModuleFt,
                 ModuleBC>(type, room);
}
