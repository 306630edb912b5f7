#pragma once

#include "service/classroom/modules/JournalKeeper.h"

namespace service::classroom {

/// The files on offer. Only its sender and the staff withdraw one.
class FileKeeper final : public JournalKeeper
{
public:
    using JournalKeeper::JournalKeeper;

    bool admit(const Peer &peer, std::uint32_t, std::string_view payload) override;
};

}
