#pragma once

#include "service/classroom/Timetable.h"
#include "service/classroom/WebPort.h"

namespace service::classroom {

/// The classroom's web interface: it hands invited guests their launch values and a version file that admits every
/// version, numbers the questions that it is sent, and says "ok" to any other document.
class WebApi
{
public:
    WebApi(Timetable &timetable, WebPort &web);

    Invitation invite(const std::string &confId, const Guest &guest, const std::string &balancer);

    std::vector<std::string> posted; ///< the last hundred documents

private:
    WebAnswer answer(const WebRequest &request);
    std::string eventParam(const std::string &password, const std::string &confId, const std::string &userId,
                           const std::string &site) const;

    Timetable &timetable;
    const WebPort &web;
    std::map<std::array<std::string, 3>, std::string> inis; // by the guest's password, his classroom and his id
    int lastQuestion = 0;
};

}
