/*
 * Chooses the keeper for a session by the session's type, and gives the plain answer to whether a
 * change of a resource is open to a peer. A keeper comes back as its base type and belongs to the
 * caller, who then works with it through the virtual methods alone.
 */
#include "service/classroom/Keeper.h"

#include "classroom/room/base/SessionType.h"
#include "service/classroom/Session.h"
#include "service/classroom/modules/ChatKeeper.h"
#include "service/classroom/modules/DocumentKeeper.h"
#include "service/classroom/modules/FileKeeper.h"
#include "service/classroom/modules/LotteryKeeper.h"
#include "service/classroom/modules/PlaybackKeeper.h"
#include "service/classroom/modules/QuestionKeeper.h"
#include "service/classroom/modules/ScreenKeeper.h"
#include "service/classroom/modules/VideoKeeper.h"
#include "service/classroom/modules/VoiceKeeper.h"
#include "service/classroom/modules/VoteKeeper.h"

namespace service::classroom {

// Nothing is shared between calls: a second one for the same session makes a keeper that has
// recorded nothing yet.
std::unique_ptr<Keeper> keeperOf(std::uint32_t type, Session &session)
{
    switch (type) {
    case SESSION_AUDIO: return std::make_unique<VoiceKeeper>(session);
    case SESSION_VIDEO: return std::make_unique<VideoKeeper>(session);
    case SESSION_AS: return std::make_unique<ScreenKeeper>(session);
    case SESSION_LOD: return std::make_unique<PlaybackKeeper>(session);
    case SESSION_DOC: return std::make_unique<DocumentKeeper>(session);
    case SESSION_CHAT: return std::make_unique<ChatKeeper>(session);
    case SESSION_QA: return std::make_unique<QuestionKeeper>(session);
    case SESSION_VOTE: return std::make_unique<VoteKeeper>(session);
    case SESSION_FT: return std::make_unique<FileKeeper>(session);
    case SESSION_BC: return std::make_unique<LotteryKeeper>(session);
    // A type without a case gets the plain Keeper, so the result is never null.
    default: return std::make_unique<Keeper>(session);
    }
}

// The session decides by the peer's id; being staff has to be tested by the caller, as
// ScreenKeeper::admitChange does first.
bool Keeper::isOpenTo(const Peer &peer, const ResourceUpdate &update) const
{
    return session.isOpenTo(peer.id, update);
}

}
