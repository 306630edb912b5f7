#pragma once

#include "classroom/conference/meeting/UserIds.h"

#include <memory>

/// Hands what a room and a session have alike on to an outer sink, with global user ids. `Inner` is the room's or the
/// session's own sink.
template <class Inner, class Outer>
class ValuesRelay : public Inner
{
protected:
    explicit ValuesRelay(std::shared_ptr<UserIds> users) : users(std::move(users)) {}

    /// Of who holds a token.
    [[nodiscard]] virtual std::uint64_t GlobalIdOfHolder(std::uint32_t userId) const = 0;

    bool MayChange(std::uint32_t source, const ResourceUpdate &update) override
    {
        return !m_pSink
            || m_pSink->MayChange(users->ToGlobal(source), {update.action, users->ToMeeting(update.resource)});
    }

    /// Values may be private, so only their keys are logged.
    void OnSetUserData(const std::string &key, const std::string &value) override { Relay(key, value); }
    void OnSetUserData(const std::string &key, std::uint64_t value) override { Relay(key, value); }

    void OnSetTokenConfirm(std::uint32_t result, const std::string &name, const std::string &description,
                           bool set) override
    {
        if (m_pSink)
            m_pSink->OnSetTokenConfirm(result, name, description, set);
    }

    void OnTokenChanged(std::uint32_t userId, const std::string &name, const std::string &description,
                        bool set) override
    {
        if (m_pSink)
            m_pSink->OnTokenChanged(GlobalIdOfHolder(userId), name, description, set);
    }

    const std::shared_ptr<UserIds> users;
    Outer *m_pSink = nullptr;

private:
    void Relay(const std::string &key, const auto &value)
    {
        UC_LOG(Info, "OnSetUserData,strKey=" << key << " this=" << this);
        if (m_pSink)
            m_pSink->OnSetUserData(key, value);
    }
};
