#pragma once

#include "service/classroom/Timetable.h"
#include "service/classroom/WebPort.h"

namespace service::classroom {

/// Where a client that knows a classroom's number and a watchword gets its launch values: "accessInfo" finds the
/// classroom, and "loginInfo" admits attendees who name its watchword.
class LaunchSite
{
public:
    LaunchSite(Timetable &timetable, WebPort &web);

private:
    WebAnswer lookUp(const WebRequest &form) const;
    WebAnswer logIn(const WebRequest &form);

    Timetable &timetable;
    const WebPort &web;
    std::uint64_t lastUserId = 5'000'000;
};

}
