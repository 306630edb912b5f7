#include "service/classroom/modules/FileKeeper.h"

#include "classroom/room/files/ftPayloads.h"

namespace service::classroom {

bool FileKeeper::admit(const Peer &peer, std::uint32_t, std::string_view payload)
{
    if (const auto offer = ModulePdu::Decode<FtFilePdu>(payload)) {
        if (offer->sender != peer.userId
            || senders.try_emplace(offer->handle, peer.userId).first->second != peer.userId)
            return false;
        journal.add(std::to_string(offer->handle), payload);
    } else if (const auto command = ModulePdu::Decode<FtCommandPdu>(payload);
               command && command->command == command->ends) {
        const auto sender = senders.find(command->handle);
        if (!peer.isStaff && (sender == senders.end() || sender->second != peer.userId))
            return false;
        journal.end(std::to_string(command->handle), payload);
    }
    return true;
}

}
