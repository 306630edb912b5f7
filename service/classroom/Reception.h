#pragma once

#include "classroom/conference/units/AnyPdu.h"

#include <map>
#include <set>

namespace service::classroom {

/// Every request passes here first: it is counted, and tests decide what becomes of it. The types of the families that
/// clients send do not overlap.
struct Reception {
    struct Seen {
        std::size_t count = 0;
        AnyPdu last;
    };

    /// False for a request that is to go unanswered.
    [[nodiscard]] bool admit(const AnyPdu &request)
    {
        Seen &known = seen[request.GetType()];
        known = {known.count + 1, request};
        return !ignored.contains(request.GetType());
    }

    /// The result to answer with; 0 to serve the request.
    [[nodiscard]] std::uint32_t refusal(std::uint16_t type) const
    {
        const auto found = refused.find(type);
        return found == refused.end() ? 0 : found->second;
    }

    std::map<std::uint16_t, Seen> seen;
    std::map<std::uint16_t, std::uint32_t> refused;
    std::set<std::uint16_t> ignored;
};

}
