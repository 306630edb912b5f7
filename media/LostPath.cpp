#include "media/LostPath.h"

#include <linux/tcp.h> // knows more than the header of the C library
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <random>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr int askAfter = 5, askAgainAfter = 2; // seconds of quiet; several questions may be lost on a bad line

// On a slow line an answer takes longer, and on a lossy one hardly so many come in a row. There the old connection is
// as good as a new one.
constexpr auto quickly = 1s;
constexpr int enoughAnswers = 3;
constexpr int missesOfABreak = 4;
// A break that a link lives through is half as long, and what waits at the other end comes after as long again.
constexpr auto longestSuspicion = 60s;

} // namespace

void noticeLostPath(int socket, std::chrono::seconds patience)
{
    const auto set = [socket](int level, int option, int value) {
        setsockopt(socket, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, askAfter);
    set(IPPROTO_TCP, TCP_KEEPINTVL, askAgainAfter);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, int(patience / 1ms));
}

std::chrono::milliseconds spread(std::chrono::milliseconds pause)
{
    return pause - 500ms + std::random_device()() % 1000 * 1ms;
}

bool StuckLink::isStuck(int socket)
{
    tcp_info info{};
    socklen_t length = sizeof info;
    if (getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &length) != 0)
        return false;
    // From an address that has gone nothing leaves, though the other end has room for it.
    const std::uint32_t held = std::min(info.tcpi_notsent_bytes, info.tcpi_snd_wnd);
    const bool hasConfirmed = info.tcpi_unacked + held == 0
        ? info.tcpi_last_ack_recv < 1000 * (askAfter + askAgainAfter + 1)
        : info.tcpi_bytes_acked != confirmed;
    const bool isSuspected = misses >= missesOfABreak && Clock::now() - lastWell < longestSuspicion;
    if (hasConfirmed && (!isSuspected || info.tcpi_bytes_received != heard)) {
        confirmed = info.tcpi_bytes_acked;
        heard = info.tcpi_bytes_received;
        lastWell = Clock::now();
        answers = misses = 0;
        endTrial();
        return false;
    }
    if (Clock::now() - lastWell < patience)
        return false;
    if (trial >= 0)
        takeTrial();
    if (trial < 0)
        beginTrial(socket);
    return answers >= enoughAnswers;
}

void StuckLink::beginTrial(int socket)
{
    sockaddr_storage peer{};
    socklen_t length = sizeof peer;
    const auto address = reinterpret_cast<sockaddr *>(&peer);
    if (getpeername(socket, address, &length) != 0)
        return;
    trial = ::socket(peer.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    trialBegan = Clock::now();
    if (connect(trial, address, length) != 0 && errno != EINPROGRESS)
        endTrial();
}

void StuckLink::takeTrial()
{
    pollfd state{trial, POLLOUT, 0};
    if (poll(&state, 1, 0) == 0 && Clock::now() - trialBegan < quickly)
        return;
    if (state.revents == POLLOUT) {
        ++answers;
    } else { // or refused: then a new connection would be of no use
        ++misses;
        answers = 0;
    }
    endTrial();
}

void StuckLink::endTrial()
{
    if (trial >= 0)
        close(std::exchange(trial, -1));
}
