#include "classroom/net/DnsManager.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "classroom/base/TimerWrapper.h"

#include <netdb.h>
#include <netinet/in.h>

#include <cstring>
#include <map>
#include <system_error>

using namespace std::chrono_literals;

struct CDnsManager::Question {
    const Answer answer;
    CTimerWrapper patience;
};

namespace {

CDnsManager::Addresses askSystem(const std::string &host)
{
    addrinfo hints = {};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo *found = nullptr;
    const int error = getaddrinfo(host.c_str(), nullptr, &hints, &found);
    if (error != 0) {
        UC_LOG(Error,
               "CDnsManager::askSystem, failed! host=" << host << " err=" << error
                                                       << ",reason=" << gai_strerror(error));
        return {};
    }
    CDnsManager::Addresses addresses;
    for (const addrinfo *each = found; each; each = each->ai_next) {
        if (each->ai_family == AF_INET || each->ai_family == AF_INET6) {
            SocketAddress &address = addresses.emplace_back();
            std::memcpy(&address.storage, each->ai_addr, each->ai_addrlen);
            address.length = each->ai_addrlen;
        }
    }
    freeaddrinfo(found);
    return addresses;
}

// One who waits for a name. Only its own thread holds on to the request.
struct Waiter {
    std::shared_ptr<CThreadWrapper> thread;
    std::weak_ptr<CDnsManager::Question> request;

    void Tell(CDnsManager::Addresses addresses) const
    {
        thread->GetMsgQueue().Post([request = request, addresses = std::move(addresses)] {
            if (const auto question = request.lock()) {
                question->patience.Cancel();
                question->answer(addresses.empty() ? UC_ERROR_RESOLVE_FAILED : UC_OK, addresses);
            }
        });
    }
};

} // namespace

struct CDnsManager::State {
    struct Known {
        Addresses addresses;
        EngineClock::time_point until;
    };

    void Resolve(const std::string &host);

    std::mutex mutex;
    std::function<Addresses(const std::string &host)> lookup = askSystem;
    std::map<std::string, Known> known;
    std::map<std::string, std::vector<Waiter>> pending;
};

void SocketAddress::SetPort(std::uint16_t port)
{
    // The port has the same place in both kinds of address.
    static_assert(offsetof(sockaddr_in, sin_port) == offsetof(sockaddr_in6, sin6_port));
    reinterpret_cast<sockaddr_in &>(storage).sin_port = htons(port);
}

CDnsManager::CDnsManager() : state(std::make_shared<State>()) {}

CDnsManager::Request CDnsManager::AsyncResolve(const std::string &host, Answer answer)
{
    const auto request = std::make_shared<Question>(std::move(answer));
    const Waiter waiter{CThreadManager::GetCurrentThread(), request};
    UC_CHECK(waiter.thread, nullptr);

    const std::lock_guard guard(state->mutex);
    if (const auto found = state->known.find(host); found != state->known.end()) {
        const auto &[addresses, until] = found->second;
        if (EngineClock::now() <= until) {
            waiter.Tell(addresses);
            return request;
        }
        // What a dead line has swallowed the system asks again only after five seconds, and hosts seldom move.
        request->patience.Schedule(1s, 1, [request = waiter.request, old = addresses] {
            if (const auto question = request.lock()) // which the answer may drop
                question->answer(UC_OK, old);
        });
    }
    std::vector<Waiter> &waiting = state->pending[host];
    waiting.push_back(waiter);
    if (waiting.size() == 1) {
        try {
            // On its own, because a lookup can take half a minute, and nothing stops it.
            std::thread([state = state, host] { state->Resolve(host); }).detach();
        } catch (const std::system_error &error) {
            UC_LOG(Error, "CDnsManager::AsyncResolve, no thread! err=" << error.code().value());
            state->pending.erase(host);
            waiter.Tell({});
        }
    }
    return request;
}

void CDnsManager::SetLookup(std::function<Addresses(const std::string &host)> lookup)
{
    const std::lock_guard guard(state->mutex);
    state->lookup = std::move(lookup);
}

void CDnsManager::State::Resolve(const std::string &host)
{
    std::unique_lock lock(mutex);
    const auto ask = lookup;
    lock.unlock();
    Addresses addresses = ask(host);
    lock.lock();
    // A failure is not remembered: the next one to ask tries again.
    if (!addresses.empty())
        known[host] = {addresses, EngineClock::now() + 3s};
    else if (const auto found = known.find(host); found != known.end())
        addresses = found->second.addresses;
    const auto waiting = pending.extract(host);
    lock.unlock();
    for (const Waiter &waiter : waiting.mapped())
        waiter.Tell(addresses);
}
