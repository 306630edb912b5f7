#pragma once

#include "service/classroom/Web.h"

#include <nlohmann/json_fwd.hpp>

#include <vector>

namespace service::classroom {

/// The red-envelope service. Envelopes come out of the classroom's balance; tips, which go to one user and have no time
/// limit, do not. A request that is repeated is answered as before and changes nothing.
class EnvelopeLedger
{
public:
    enum Error { BadRequest = 1, NoBalance, NoSuchEnvelope, NothingLeft, NotForYou };
    static constexpr std::uint32_t openingBalance = 100000;

    /// The operation is the last part of the path.
    WebAnswer answer(const WebRequest &request);

    /// Tells a classroom of each new envelope, tip and grab.
    std::function<void(const std::string &confId, const std::string &xml)> announce = [](auto &&...) {};

private:
    using Json = nlohmann::json;

    struct Grab {
        std::string userId, userName;
        std::int64_t time;
        std::uint32_t amount;
    };

    struct Envelope {
        WebRequest order; // the request that has made it
        std::int64_t time;
        std::vector<Grab> grabs{};

        bool isTip() const;
        bool hasExpired() const;
        std::uint32_t balance() const;
        std::uint32_t countLeft() const { return std::uint32_t(order.number("count") - grabs.size()); }
        std::uint32_t nextShare() const;
        Json describe() const;
        Json describe(const Grab &grab) const;
    };

    Json create(const WebRequest &request);
    Json grab(const WebRequest &request);
    Json balance(const WebRequest &request);
    Json grabLog(const WebRequest &request);
    Json list(const WebRequest &request);
    Json userGrabLog(const WebRequest &request);
    Json tipTotal(const WebRequest &request);
    Json tipTop(const WebRequest &request);

    void tell(const Envelope &envelope, const Grab *grab) const;
    Envelope *find(const std::string &id);
    std::vector<const Envelope *> ofClassroom(const WebRequest &request) const;
    std::uint64_t given(const WebRequest &request, bool tips) const;

    std::vector<Envelope> envelopes;
};

}
