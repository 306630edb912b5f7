#include "messaging/calls/signalling/LastWord.h"

#include "messaging/xmpp/XMPPManager.h"

using namespace std::chrono_literals;

namespace {

constexpr auto interval = 1s, longestWait = 70s;

}

LastWord::LastWord(XMPPManager &link) : link(link)
{
    // Whatever went out shortly before may have been lost with the stream, without an error.
    QObject::connect(&link, &XMPPManager::streamDidClose, &again, [this] {
        if (send)
            sayAgain();
    });
}

void LastWord::say(const QString &id, std::function<bool()> sendIt)
{
    sessionId = id;
    // The next account has no say in this call.
    send = [this, sendIt = std::move(sendIt), account = link.myJID().bare()] {
        return link.myJID().bare() != account || sendIt();
    };
    begun = Clock::now();
    again.cancel();
    repeat();
}

void LastWord::didNotArrive(const QString &id)
{
    if (send && id == sessionId) // anybody may say so before there was any word
        sayAgain();
}

void LastWord::repeat()
{
    if (!send())
        sayAgain();
}

void LastWord::sayAgain()
{
    if (Clock::now() - begun < longestWait)
        again.set(interval, [this] { repeat(); });
}
