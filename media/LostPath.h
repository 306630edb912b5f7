#pragma once

#include <chrono>
#include <cstdint>

/// A path can go without a word: a cable is pulled beside Wi-Fi, a router starts anew. The system would believe in such
/// a connection for a quarter of an hour, and for ever when nothing is sent. Now it asks the other end after a while of
/// quiet, without waking the client, and gives up when nothing is answered for so long.
void noticeLostPath(int socket, std::chrono::seconds patience);

/// The pause before a server is tried again, by chance up to half a second shorter or longer. Else all whom a server's
/// restart has cut off would come back in the same moment, and many would have to wait for half a minute.
std::chrono::milliseconds spread(std::chrono::milliseconds pause);

/// After a break the system tries an old connection again only after a pause that has doubled each time, and on a line
/// that was slow before after half a minute, though a new connection would come about at once. Whoever has a link asks
/// here again and again whether it is stuck so: whether the other end, which has confirmed nothing for a while, takes
/// new connections one after the other. What the other end has to say waits there in the same way, and nobody here can
/// see that: after a long break the link stays suspected until it speaks, or could have spoken.
class StuckLink
{
public:
    using Duration = std::chrono::milliseconds;

    /// For so long the other end may leave unconfirmed what was sent.
    explicit StuckLink(Duration patience = std::chrono::seconds(4)) : patience(patience) {}
    StuckLink(const StuckLink &) = delete;
    StuckLink &operator=(const StuckLink &) = delete;
    ~StuckLink() { endTrial(); }

    /// Never waits. A socket that is not TCP, or not connected, is not stuck.
    [[nodiscard]] bool isStuck(int socket);
    /// After which to ask again.
    [[nodiscard]] Duration pause() const { return trial < 0 ? Duration(1000) : Duration(100); }

private:
    using Clock = std::chrono::steady_clock;

    void beginTrial(int socket);
    void takeTrial();
    void endTrial();

    const Duration patience;
    std::uint64_t confirmed = 0, heard = 0; // bytes, when all was well
    Clock::time_point lastWell = Clock::now(), trialBegan;
    int trial = -1; // a socket
    int answers = 0, misses = 0;
};
