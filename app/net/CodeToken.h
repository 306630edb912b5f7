#pragma once

#include "app/net/Reply.h"

#include <set>

/// The token that comes with a code which the service sends to a phone, and that the code is checked with. It is kept
/// in the settings, under a key for each purpose: the code counts also for who left its screen before the answer came,
/// and after a restart.
class CodeToken
{
public:
    explicit CodeToken(const char *key) : key(key) {}

    /// For the request that sends a code: takes the token from the answer, whether or not the screen still waits for
    /// it.
    [[nodiscard]] Completion keptFor(const Completion &screen);

    /// Whether a code was sent.
    [[nodiscard]] bool exists() const;
    /// Empty when the answer that brings it was lost.
    [[nodiscard]] QString value() const;

    /// The service may have sent a code, but has not answered yet.
    [[nodiscard]] bool isAwaited() const { return !underWay.empty() && *underWay.rbegin() > answered; }

    /// The code was used.
    void forget();

private:
    const char *key;
    int asked = 0, answered = 0; // the latest requests, since a code voids those before it
    std::set<int> underWay;
};
