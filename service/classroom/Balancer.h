#pragma once

#include "classroom/conference/units/AlbUnits.h"
#include "service/classroom/ConferenceNode.h"

#include <span>

namespace service::classroom {

/// Tells clients the server of their classroom, over TCP and over HTTP, and serves the pages by which they measure
/// data centres. All of a classroom meet on one server, whatever host a client asks for or wants to avoid.
class Balancer
{
public:
    Balancer(std::span<const ConferenceNode> nodes, Timetable &timetable, Reception &reception, WebPort &web);

    UnitPort port{[this](Link &link) { accept(link); }};

private:
    void accept(Link &link);
    std::optional<WebAnswer> answerOverHttp(const WebRequest &request);
    CAlbPingResponseEx choose(const std::string &confId) const;

    const std::span<const ConferenceNode> nodes;
    Timetable &timetable;
    Reception &reception;
    const std::string usualConfiguration;
};

}
