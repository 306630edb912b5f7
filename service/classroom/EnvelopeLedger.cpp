/*
 * Runs the money gifts of a classroom over web requests, with all state in one in-memory list of
 * envelopes. A request is sent by the last part of its path to one operation, which gives back
 * either a refusal with an error number or a response, both as JSON. Only create and grab change
 * the list, and each then has tell broadcast the change to the classroom as XML. Balances,
 * remaining shares and totals are not stored: they are worked out anew from the orders and grabs,
 * so they cannot drift from the list.
 */
#include "service/classroom/EnvelopeLedger.h"

#include "classroom/conference/services/HongBao.h"

#include <nlohmann/json.hpp>
#include <tinyxml.h>

#include <ctime>
#include <random>

namespace service::classroom {

namespace {

using nlohmann::json;

json refusal(EnvelopeLedger::Error error) { return {{"rc", error}}; }

json response(json value) { return {{"rc", 0}, {"response", std::move(value)}}; }

}

bool EnvelopeLedger::Envelope::isTip() const { return order.number("type") == HONGBAO_TO_USER_NO_LIMIT; }

// A limit of 0 means that it never expires. The age is signed and the limit is not, hence
// cmp_greater: a clock that was set back gives a negative age, which a plain comparison would turn
// into a huge one.
bool EnvelopeLedger::Envelope::hasExpired() const
{
    const std::uint64_t limit = order.number("timelimit");
    return limit != 0 && std::cmp_greater(std::time(nullptr) - time, limit);
}

// Cannot fall below zero, because nextShare never hands out more than is here.
std::uint32_t EnvelopeLedger::Envelope::balance() const
{
    auto left = std::uint32_t(order.number("sum"));
    for (const Grab &grab : grabs)
        left -= grab.amount;
    return left;
}

// A random share is less than twice the even one, which leaves at least 1 for everybody.
std::uint32_t EnvelopeLedger::Envelope::nextShare() const
{
    // Needs a share to be left, or this divides by zero; grab sees to that. Rounding down is made
    // good later, as the last taker gets all that remains: a sum of 10 for 3 goes out as 3, then 7
    // / 2 = 3, then 4.
    const std::uint32_t even = balance() / countLeft();
    if (countLeft() == 1 || order.number("type") != HONGBAO_RANDOM)
        return even;
    static std::random_device random;
    // With 10 left for 3, even is 3 and the share lies between 1 and 5, so the other two still
    // find at least 5.
    return 1 + random() % (2 * even - 1);
}

json EnvelopeLedger::Envelope::describe() const
{
    // An envelope that is both used up and past its limit counts as used up, since that is tested
    // first.
    json all = {{"ctime", time},
                {"balance", balance()},
                {"countleft", countLeft()},
                {"state",
                 countLeft() == 0   ? 1
                     : hasExpired() ? 2
                                    : 0}};
    for (const char *name : {"id", "userid", "username", "comment", "touserid", "tousername"})
        all[name] = order.text(name);
    for (const char *name : {"sum", "count", "type", "timelimit"})
        all[name] = order.number(name);
    return all;
}

json EnvelopeLedger::Envelope::describe(const Grab &grab) const
{
    // Nobody is best until the last share is gone. Of equal amounts the earliest wins, as
    // max_element gives the first. Addresses are compared, so the grab must be the element of
    // grabs itself and not a copy.
    const bool best = countLeft() == 0 && &grab == &*std::ranges::max_element(grabs, {}, &Grab::amount);
    return {{"userid", grab.userId},
            {"username", grab.userName},
            {"time", grab.time},
            {"amount", grab.amount},
            {"best", best},
            {"hongbaoid", order.text("id")},
            {"suserid", order.text("userid")},
            {"susername", order.text("username")}};
}

WebAnswer EnvelopeLedger::answer(const WebRequest &request)
{
    static const std::map<std::string, json (EnvelopeLedger::*)(const WebRequest &)> operations = {
        {"createHongbao", &EnvelopeLedger::create},
        {"grabHongbao", &EnvelopeLedger::grab},
        {"getConfBalance", &EnvelopeLedger::balance},
        {"getHongbaoGrabLog", &EnvelopeLedger::grabLog},
        {"getHongbaoList", &EnvelopeLedger::list},
        {"getUserGrabLog", &EnvelopeLedger::userGrabLog},
        {"getConfTipTotalAmount", &EnvelopeLedger::tipTotal},
        {"getConfTipTuhaoList", &EnvelopeLedger::tipTop},
    };
    // A path without a slash is taken whole, since npos + 1 wraps to 0.
    const auto found = operations.find(request.path.substr(request.path.rfind('/') + 1));
    if (found == operations.end())
        return {.status = 404};
    // Names and comments come from clients; with this handler bytes that are not valid UTF-8 are
    // replaced, where the default would throw.
    return {(this->*found->second)(request).dump(-1, ' ', false, json::error_handler_t::replace)};
}

json EnvelopeLedger::create(const WebRequest &request)
{
    const std::uint64_t sum = request.number("sum"), count = request.number("count");
    // Comes before the other checks, so that a repeat succeeds even when the balance would no
    // longer cover it. The same id with a different query is an error, not a change.
    if (const Envelope *known = find(request.text("id")))
        return known->order.query == request.query ? response(json::object()) : refusal(BadRequest);
    const Envelope envelope{request, std::time(nullptr)};
    // A sum of at least the count is what lets every share be 1 or more: 5 for 5 passes, 4 for 5
    // does not. The upper bound keeps sums within the 32 bits of balance(), and the addition below
    // from overflowing.
    if (request.text("id").empty() || count == 0 || sum < count || sum > openingBalance)
        return refusal(BadRequest);
    if (!envelope.isTip() && given(request, false) + sum > openingBalance)
        return refusal(NoBalance);
    // Must come before tell, whose total of tips is to include this one.
    envelopes.push_back(envelope);
    tell(envelope, nullptr);
    return response(json::object());
}

json EnvelopeLedger::grab(const WebRequest &request)
{
    Envelope *const envelope = find(request.text("hongbaoid"));
    const std::string user = request.text("userid");
    if (!envelope)
        return refusal(NoSuchEnvelope);
    // One share per user. Asked before anything else about the envelope, so that he still learns
    // his amount when it is empty or has expired.
    if (const auto had = std::ranges::find(envelope->grabs, user, &Grab::userId); had != envelope->grabs.end())
        return response({{"amount", had->amount}});
    // Relies on the order of the type numbers: those from HONGBAO_TO_USER on are meant for one
    // user.
    if (envelope->order.number("type") >= HONGBAO_TO_USER && envelope->order.text("touserid") != user)
        return refusal(NotForYou);
    if (envelope->countLeft() == 0 || envelope->hasExpired())
        return refusal(NothingLeft);
    // The share is worked out before the grab is in the list, so countLeft() still includes the
    // one being taken.
    envelope->grabs.push_back({user, request.text("username"), std::time(nullptr), envelope->nextShare()});
    tell(*envelope, &envelope->grabs.back());
    return response({{"amount", envelope->grabs.back().amount}});
}

json EnvelopeLedger::balance(const WebRequest &request)
{
    // Cannot wrap, since create lets no classroom's envelopes exceed the opening balance.
    return response({{"balance", openingBalance - given(request, false)}});
}

json EnvelopeLedger::grabLog(const WebRequest &request)
{
    const Envelope *const envelope = find(request.text("hongbaoid"));
    if (!envelope)
        return refusal(NoSuchEnvelope);
    json log = json::array();
    for (const Grab &grab : envelope->grabs)
        log.push_back(envelope->describe(grab));
    return response(log);
}

json EnvelopeLedger::list(const WebRequest &request)
{
    json all = json::array();
    for (const Envelope *envelope : ofClassroom(request))
        all.push_back(envelope->describe());
    return response(all);
}

json EnvelopeLedger::userGrabLog(const WebRequest &request)
{
    json log = json::array();
    for (const Envelope *envelope : ofClassroom(request))
        for (const Grab &grab : envelope->grabs)
            if (grab.userId == request.text("userid"))
                log.push_back(envelope->describe(grab));
    return response(log);
}

json EnvelopeLedger::tipTotal(const WebRequest &request) { return response({{"total", given(request, true)}}); }

json EnvelopeLedger::tipTop(const WebRequest &request)
{
    std::map<std::string, json> givers;
    for (const Envelope *envelope : ofClassroom(request)) {
        if (!envelope->isTip())
            continue;
        const WebRequest &order = envelope->order;
        // The new value is built from the old total before it replaces it, so tips of 5 and 7 by
        // one user add up to 12. The name shown is that of his latest tip.
        json &giver = givers.try_emplace(order.text("userid"), json::object()).first->second;
        giver = {{"userid", order.text("userid")},
                 {"username", order.text("username")},
                 {"total", giver.value("total", std::uint64_t(0)) + order.number("sum")}};
    }
    std::vector<json> top;
    for (const auto &[id, giver] : givers)
        top.push_back(giver);
    // The map has them by user id, and the stable sort keeps that order among equal totals.
    std::ranges::stable_sort(top, [](const json &left, const json &right) { return left["total"] > right["total"]; });
    // The minimum matters: a larger maxnbr would make resize pad the list with nulls.
    top.resize(std::min<std::uint64_t>(top.size(), request.number("maxnbr")));
    return response(top);
}

// Without a grab it reports the making of the envelope, and user, amount and time are the giver's;
// with one they are the taker's. The order stands in for a request in given(), as it carries the
// same classroom fields.
void EnvelopeLedger::tell(const Envelope &envelope, const Grab *grab) const
{
    const WebRequest &order = envelope.order;
    const std::map<std::string, std::string> attributes = {
        {"type", grab ? "grab" : "create"},
        {"hongbaotype", order.text("type")},
        {"id", order.text("id")},
        {"userid", grab ? grab->userId : order.text("userid")},
        {"username", grab ? grab->userName : order.text("username")},
        {"touser", order.text("touserid")},
        {"tousername", order.text("tousername")},
        {"comment", order.text("comment")},
        {"amount", grab ? std::to_string(grab->amount) : order.text("sum")},
        {"time", std::to_string(grab ? grab->time : envelope.time)},
        {"total", std::to_string(given(order, true))},
    };
    // Only the giving of a tip is announced as a tip; taking it is a grab like any other.
    TiXmlElement notice(envelope.isTip() && !grab ? "tip" : "hongbao");
    for (const auto &[name, value] : attributes)
        notice.SetAttribute(name, value);
    std::string xml;
    announce(order.text("confid"), "<broadmessage>" + (xml << notice) + "</broadmessage>");
}

// Looks through all classrooms, so an id is unique across them. The pointer holds until create
// adds the next envelope, which may move them all.
EnvelopeLedger::Envelope *EnvelopeLedger::find(const std::string &id)
{
    const auto found =
        std::ranges::find_if(envelopes, [&](const Envelope &each) { return each.order.text("id") == id; });
    return found == envelopes.end() ? nullptr : &*found;
}

// Both the conference and the site must match. The result is in order of creation, and its
// pointers last no longer than those of find.
std::vector<const EnvelopeLedger::Envelope *> EnvelopeLedger::ofClassroom(const WebRequest &request) const
{
    std::vector<const Envelope *> found;
    for (const Envelope &envelope : envelopes)
        if (envelope.order.text("confid") == request.text("confid")
            && envelope.order.text("siteid") == request.text("siteid"))
            found.push_back(&envelope);
    return found;
}

// Counts an envelope's full sum from the moment it is made, whatever has been taken from it or has
// expired.
std::uint64_t EnvelopeLedger::given(const WebRequest &request, bool tips) const
{
    std::uint64_t sum = 0;
    for (const Envelope *envelope : ofClassroom(request))
        sum += envelope->isTip() == tips ? envelope->order.number("sum") : 0;
    return sum;
}

}
