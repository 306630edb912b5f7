/*
 * Replays the journal to one peer in its order, each payload as a message of its own.
 */
#include "service/classroom/modules/JournalKeeper.h"

#include "service/classroom/Session.h"

namespace service::classroom {

void JournalKeeper::welcome(const Peer &peer)
{
    for (const std::string &payload : journal.payloadsFor(peer))
        session.tell(peer.id, payload);
}

}
