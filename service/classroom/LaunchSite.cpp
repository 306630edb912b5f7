/*
 * Takes a client in two steps from a classroom's number to the values it starts with, both as form
 * posts answered in JSON. The first turns the number into an id; the second checks password, role
 * and watchword for that id, and adds a new key to the classroom's entry in the timetable. The
 * handlers hold this object's address, so it must stay in place as long as the port may call them.
 */
#include "service/classroom/LaunchSite.h"

#include <nlohmann/json.hpp>

namespace service::classroom {
namespace {

// These numbers are sent as "result", so new outcomes must not shift them; 2 is not used.
enum Outcome { NotFound, Admitted, WrongClassroom = 3, WrongWatchword, WrongLogin };
constexpr std::uint32_t trainee = 7, attendee = 8;

WebAnswer answer(Outcome outcome, nlohmann::json values = nlohmann::json::object())
{
    values["result"] = outcome;
    return {values.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)};
}

// The body has the form of a query, so "a=1" is parsed as "?a=1".
WebRequest formOf(const WebRequest &post) { return WebRequest("?" + post.body); }

}

LaunchSite::LaunchSite(Timetable &timetable, WebPort &web) : timetable(timetable), web(web)
{
    for (const std::string site : {"/training/site/", "/webcast/site/"}) {
        web.handlers[site + "accessInfo"] = [this](const WebRequest &post) { return lookUp(formOf(post)); };
        web.handlers[site + "loginInfo"] = [this](const WebRequest &post) { return logIn(formOf(post)); };
    }
}

WebAnswer LaunchSite::lookUp(const WebRequest &form) const
{
    // A classroom without a number is passed over, or a form that leaves the number out would find
    // it.
    for (const auto &[id, entry] : timetable.entries)
        if (!entry.classroom.number.empty() && entry.classroom.number == form.text("number"))
            return answer(Admitted, {{"webcastId", id}, {"subject", id}, {"watchword", 1}});
    return answer(NotFound);
}

WebAnswer LaunchSite::logIn(const WebRequest &form)
{
    const Classroom classroom = timetable.find(form.text("webcastId")).classroom;
    if (classroom.number.empty())
        return answer(WrongClassroom);
    // An empty password in the timetable means that none is asked for.
    if (!classroom.loginPassword.empty() && classroom.loginPassword != form.text("password"))
        return answer(WrongLogin);
    const auto role = std::uint32_t(form.number("role"));
    // A role other than these two gets the same answer as a wrong watchword.
    if ((role != trainee && role != attendee) || classroom.watchword != form.text("watchword"))
        return answer(WrongWatchword);
    // Each login adds a key of its own and leaves the earlier ones valid.
    const std::string key = *timetable.entries[classroom.id].keys.insert(newKey()).first;
    return answer(Admitted,
                  {{"servicetype", int(role == trainee)},
                   {"ablServer", web.url()},
                   {"webcastId", classroom.id},
                   {"confPassword", key},
                   {"webcastSubject", classroom.id},
                   {"siteId", 1},
                   {"userId", ++lastUserId},
                   {"nickName", form.text("nickName")},
                   {"webUrl", web.url("/webapi")},
                   {"mainIDC", {{"id", ""}, {"code", ""}, {"diagnoseUploadUrl", web.url("/diagnosis")}}}});
}

}
