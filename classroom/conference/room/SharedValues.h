#pragma once

#include "classroom/base/TextUtils.h"
#include "classroom/conference/units/Records.h"

// What rooms and sessions have in common: user data, tokens, and changes of resources.

/// Actions of a resource update that stay in this client.
enum LocalAction : std::uint8_t { UT_JOIN_CHANNEL = 3, UT_LEAVE_CHANNEL = 4 };

class ISharedValuesSink
{
public:
    /// Asked before a change counts: a server may pass on what anybody has asked for.
    [[nodiscard]] virtual bool MayChange(std::uint32_t source, const ResourceUpdate &update) = 0;
    virtual void OnSetUserData(const std::string &key, const std::string &value) = 0;
    virtual void OnSetUserData(const std::string &key, std::uint64_t value) = 0;
    virtual void OnSetTokenConfirm(std::uint32_t result, const std::string &name, const std::string &description,
                                   bool set) = 0;
    virtual void OnTokenChanged(std::uint32_t userId, const std::string &name, const std::string &description,
                                bool set) = 0;

protected:
    ~ISharedValuesSink() = default;
};

/// The changes that their source may make.
std::vector<ResourceUpdate> Permitted(ISharedValuesSink *sink, const auto &answer)
{
    std::vector<ResourceUpdate> updates = answer.updates;
    std::erase_if(updates, [&](const auto &update) { return sink && !sink->MayChange(answer.source, update); });
    return updates;
}

/// A number travels as text, under a key with a prefix.
inline void ReportUserData(ISharedValuesSink *sink, std::string_view prefix, const std::string &key,
                           const std::string &value)
{
    if (sink && key.starts_with(prefix))
        sink->OnSetUserData(key.substr(prefix.size()), std::uint64_t(LeadingNumber(value)));
    else if (sink)
        sink->OnSetUserData(key, value);
}

/// What others have asked for in vain is nobody's business.
void ReportTokenAnswer(ISharedValuesSink *sink, std::uint32_t ownId, const auto &answer)
{
    if (sink && answer.requester == ownId)
        sink->OnSetTokenConfirm(answer.result, answer.name, answer.description, answer.set);
    else if (sink && answer.result == UC_OK)
        sink->OnTokenChanged(answer.requester, answer.name, answer.description, answer.set);
}
