/*
 * Lets file offers and withdrawals through only if the room's files accept the peer for that
 * handle, and journals them under the handle, so that an end replaces its offer.
 */
#include "service/classroom/modules/FileKeeper.h"

#include "classroom/room/files/ftPayloads.h"
#include "service/classroom/Room.h"

namespace service::classroom {

bool FileKeeper::admit(const Peer &peer, std::uint32_t, std::string_view payload)
{
    if (const auto offer = ModulePdu::Decode<FtFilePdu>(payload)) {
        // The sender is compared first, so an offer in another's name claims no handle.
        if (offer->sender != peer.userId || !session.room.files.claim(offer->handle, peer))
            return false;
        journal.add(std::to_string(offer->handle), payload);
    } else if (const auto command = ModulePdu::Decode<FtCommandPdu>(payload);
               command && command->command == command->ends) {
        if (!session.room.files.isOf(peer, command->handle))
            return false;
        journal.end(std::to_string(command->handle), payload);
    }
    return true;
}

}
