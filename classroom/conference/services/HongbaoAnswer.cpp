/*
 * Turns the body that the envelope service sent into one typed call of the sink. Answer parses it
 * and settles the result: the service's rc, or UC_ERROR_FAILURE where the JSON cannot be read or
 * lacks what was asked for. The read functions turn JSON objects into records, with defaults for
 * odd or missing members. ReportHongbaoAnswer chooses the sink method by the type of the request,
 * not by anything in the body.
 */
#include "classroom/conference/services/HongbaoAnswer.h"

#include "classroom/base/Error.h"
#include "classroom/base/TextUtils.h"

#include <nlohmann/json.hpp>

#include <limits>

namespace {

using Json = nlohmann::json;

// Members that are missing or of the wrong kind read as zero or empty.
const Json &member(const Json &object, const char *name)
{
    // It has to be static, as callers hold a reference to it. find gives end() for anything but an
    // object, so a body that did not parse ends here too.
    static const Json missing;
    const auto found = object.find(name);
    return found == object.end() ? missing : *found;
}

template <class Number>
Number number(const Json &object, const char *name)
{
    using Limits = std::numeric_limits<Number>;
    const Json &found = member(object, name);
    const double value = found.is_number() ? found.get<double>() : 0;
    // Clamps, as casting a double that is out of range is undefined: for uint32, 5000000000
    // becomes 4294967295 and -3 becomes 0. The test is >= because the largest int64 rounds up to
    // 2^63 as a double, which no longer fits.
    return value >= double(Limits::max()) ? Limits::max() : Number(std::max(value, double(Limits::min())));
}

std::string text(const Json &object, const char *name)
{
    const Json &found = member(object, name);
    return found.is_string() ? found.get<std::string>() : "";
}

// Ids come as texts, because a double would round them.
std::int64_t userId(const Json &object, const char *name) { return LeadingNumber(text(object, name)); }

CGrabInfo readGrab(const Json &grab)
{
    return {userId(grab, "userid"), text(grab, "username"), number<std::int64_t>(grab, "time"),
            number<std::uint32_t>(grab, "amount"), member(grab, "best") == true};
}

CUserGrabInfo readOwnGrab(const Json &grab)
{
    const CGrabInfo share = readGrab(grab);
    return {text(grab, "hongbaoid"), share.time, share.amount, userId(grab, "suserid"),
            text(grab, "susername"), share.best};
}

CHongbaoInfo readEnvelope(const Json &envelope)
{
    // Read ahead of the rest, because the type decides whether the recipient is read or stays 0
    // and empty.
    const auto type = number<std::int32_t>(envelope, "type");
    return {.id = text(envelope, "id"),
            .userId = userId(envelope, "userid"),
            .userName = text(envelope, "username"),
            .sum = number<std::uint32_t>(envelope, "sum"),
            .count = number<std::uint32_t>(envelope, "count"),
            .timeLimit = number<std::uint32_t>(envelope, "timelimit"),
            .type = type,
            .createTime = number<std::int64_t>(envelope, "ctime"),
            .comment = text(envelope, "comment"),
            .state = number<std::int32_t>(envelope, "state"),
            .countLeft = number<std::int32_t>(envelope, "countleft"),
            .balance = number<std::uint32_t>(envelope, "balance"),
            .toUserId = type == HONGBAO_TO_USER ? userId(envelope, "touserid") : 0,
            .toUserName = type == HONGBAO_TO_USER ? text(envelope, "tousername") : ""};
}

TipEntry readTip(const Json &tip)
{
    return {userId(tip, "userid"), text(tip, "username"), number<std::uint32_t>(tip, "total")};
}

struct Answer {
    explicit Answer(std::string_view body) : whole(Json::parse(body, nullptr, false))
    {
        // Without a numeric rc the initial UC_ERROR_FAILURE stands. An rc of 0 still fails if
        // there is no response, while an error of the service is kept as it came.
        if (member(whole, "rc").is_number())
            result = number<int>(whole, "rc");
        if (result == UC_OK && !whole.contains("response"))
            result = UC_ERROR_FAILURE;
    }

    // The answer fails without it.
    std::uint32_t amount(const char *name)
    {
        if (result == UC_OK && !member(response, name).is_number()) {
            UC_LOG(Info, "CHongbaoImp::OnRequestEnd, no number in the response, name=" << name);
            result = UC_ERROR_FAILURE;
        }
        return result == UC_OK ? number<std::uint32_t>(response, name) : 0;
    }

    template <class Record>
    std::vector<Record> list(Record (*read)(const Json &)) const
    {
        std::vector<Record> records;
        // A response that is no array gives an empty list and leaves result as it is.
        if (result == UC_OK && response.is_array())
            for (const Json &element : response)
                records.push_back(read(element));
        return records;
    }

    const Json whole;
    // Points into whole, so whole must be declared first, and a copied Answer would still refer to
    // the one it came from.
    const Json &response = member(whole, "response");
    int result = UC_ERROR_FAILURE;
};

} // namespace

void ReportHongbaoAnswer(HongbaoRequestType type, const std::string &id, std::string_view body, IHongBaoSink &sink)
{
    using enum HongbaoRequestType;
    Answer answer(body);
    const char *const figure = type == Balance ? "balance"
        : type == Grab                         ? "amount"
        : type == TipTotal                     ? "total"
                                               : nullptr;
    // Has to come before the switch: amount() can turn result into a failure, and the order in
    // which the arguments of a call are evaluated is not fixed.
    const std::uint32_t amount = figure ? answer.amount(figure) : 0;
    switch (type) {
    case Balance: return sink.OnQueryBalance(answer.result, amount);
    case Create:
    case CreateToUser: return sink.OnCreateHongbaoResult(answer.result, id);
    case Grab: return sink.OnGrabHongbao(answer.result, id, amount);
    case GrabLog: return sink.OnQueryHongbaoGrabList(id, answer.list(readGrab));
    case List: return sink.OnQueryHongbaoList(answer.list(readEnvelope));
    case TipTotal: return sink.OnQueryTipTotalAmount(answer.result, amount);
    case TipTop: return sink.OnQueryTipTopList(answer.result, answer.list(readTip));
    case UserGrabLog:
        std::vector<CUserGrabInfo> grabs = answer.list(readOwnGrab);
        // Shares that name no envelope are left out; the others keep their order.
        std::erase_if(grabs, [](const CUserGrabInfo &grab) { return grab.hongbaoId.empty(); });
        return sink.OnQuerySelfGrabList(grabs);
    }
}
