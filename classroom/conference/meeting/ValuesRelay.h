#pragma once

#include "classroom/conference/meeting/MeetingRecords.h"

// Hands the user data and tokens of a room or a session, whose sink is `Inner`, on to an outer sink.
template <class Inner, class Outer>
class ValuesRelay : public Inner
{
protected:
    [[nodiscard]] virtual std::uint64_t GlobalIdOfHolder(std::uint32_t userId) const = 0;

    // Values may be private, so only their keys are logged.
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

    Outer *m_pSink = nullptr;

private:
    void Relay(const std::string &key, const auto &value)
    {
        UC_LOG(Info, "OnSetUserData,strKey=" << key << " this=" << this);
        if (m_pSink)
            m_pSink->OnSetUserData(key, value);
    }
};
