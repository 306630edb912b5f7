#pragma once

#include <cstdint>
#include <optional>

/// How long a receiver waits before it asks for missing units again: twice as long as the answers take.
class RequestInterval
{
public:
    explicit RequestInterval(std::uint32_t longest) : longest(longest) {}

    /// The last unit of each request.
    void CountRequest(std::uint32_t number);
    void CountArrival(std::uint32_t number);
    [[nodiscard]] std::uint32_t milliseconds() const;

private:
    const std::uint32_t longest;
    std::uint32_t usual = 150;
    std::uint32_t number = 0; // the one whose answer is measured, since this time
    std::optional<std::uint32_t> since;
};
