/*
 * Declares a journal keeper whose one addition is to record the lottery commands it admits.
 */
#pragma once

#include "service/classroom/modules/JournalKeeper.h"

namespace service::classroom {

/// Whether a lottery is running.
class LotteryKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override;
};

}
