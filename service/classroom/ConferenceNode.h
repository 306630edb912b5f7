#pragma once

#include "service/classroom/Conference.h"
#include "service/classroom/Timetable.h"
#include "service/classroom/UnitPort.h"
#include "service/classroom/WebPort.h"

namespace service::classroom {

/// One conference server: lets clients into its conferences, and ties their two links to them.
class ConferenceNode
{
public:
    ConferenceNode(std::uint32_t number, Timetable &timetable, Reception &reception, WebPort &web);

    Conference *find(const std::string &id);
    /// Cuts every link and forgets every conference.
    void restart();
    std::string hostId() const { return std::to_string(number); }

    /// Serves a link as one that came to the port.
    void accept(Link &link);

private:
    using Seat = std::weak_ptr<Member>; // whose link it is

    void handle(Link &link, Seat &seat, CDataPackage &message);
    Seat enter(Link &link, const CUcSvrJoinConfRqst &request);
    Seat enter(Link &link, const CUcSvrBindDataChannRqst &request);
    WebAnswer serveBlock(const WebRequest &request);
    void forgetDeserted();

    const std::uint32_t number;
    Timetable &timetable;
    Reception &reception;
    const std::string blocksUrl;
    std::map<std::string, Conference> conferences;
    CTimerWrapper sweep;

public:
    UnitPort port{[this](Link &link) { accept(link); }};
};

}
