#pragma once

#include "classroom/conference/units/SessionUnits.h"

namespace service::classroom {

class Session;

/// What a newcomer needs of a stream of pictures to see it at once: its description, and the frames since the last key
/// frame. When they are too many, he waits for the next one.
class Backlog
{
public:
    void add(const CUcSvrSessAppData &unit);
    void sendTo(const Session &session, std::uint32_t destination) const;

private:
    std::optional<CUcSvrSessAppData> description;
    std::vector<CUcSvrSessAppData> frames;
    std::size_t bytes = 0;
};

}
