/*
 * Invites guests and answers the documents that their clients post. An invitation makes a new
 * password, enters the guest under it in the timetable and stores his launch values in `inis`; the
 * web address that it returns ends with the password. A client that later posts to that address
 * gets the stored values back if its ids match. The addresses contain the port's number, so the
 * port must be open before `invite` is called.
 */
#include "service/classroom/WebApi.h"

#include "classroom/base/TextUtils.h"
#include "classroom/base/Xml.h"

namespace service::classroom {

namespace {

constexpr std::uint64_t siteId = 1;
constexpr std::size_t mostPosted = 100;

std::string lines(std::initializer_list<std::pair<const char *, std::string>> entries)
{
    std::string text;
    // A value is cut at its first line break, so that it cannot start another entry: "a\nb" under
    // "UserName" gives "UserName=a".
    for (const auto &[key, value] : entries)
        text += key + ('=' + value.substr(0, value.find('\n'))) + '\n';
    return text;
}

// Both a missing child and one without text give an empty string.
std::string textOf(const TiXmlElement &parent, const char *name)
{
    const TiXmlElement *const child = parent.FirstChildElement(name);
    return child && child->GetText() ? child->GetText() : "";
}

}

WebApi::WebApi(Timetable &timetable, WebPort &web) : timetable(timetable), web(web)
{
    // Handlers match by the start of the path, so this one also takes "/webapi/" with a password
    // behind it.
    web.handlers["/webapi"] = [this](const WebRequest &request) { return answer(request); };
    web.handlers["/version.ini"] = [&web](const WebRequest &) {
        const std::string any = lines({{"VersionRange", "0.0.0.0,9999.0.0.0"}, {"File1", web.url("/download")}});
        return WebAnswer{"[iOS]\n" + any + "[iOSPhone]\n" + any};
    };
}

Invitation WebApi::invite(const std::string &confId, const Guest &guest, const std::string &balancer)
{
    const std::string password = newKey(), api = web.url("/webapi/" + password);
    const std::string user = std::to_string(guest.userId), site = std::to_string(siteId);
    // An entry that is there already is kept, so further guests join the same classroom.
    Timetable::Entry &entry = timetable.entries.try_emplace(confId, Timetable::Entry{{confId}}).first->second;
    entry.guests[password] = std::make_shared<Guest>(guest);
    const std::string code = lines({{"api", api},
                                    {"evtID", confId},
                                    {"userID", user},
                                    {"siteID", site},
                                    {"updateRoot", ""},
                                    {"productName", ""},
                                    {"productLang", ""}});
    const std::string ini = lines({{"ALBAddress", balancer},
                                   {"ConfID", confId},
                                   {"ConfName", confId},
                                   {"ConfPassword", password},
                                   {"OwnerSiteID", site},
                                   {"GlobalUserID", user},
                                   {"UserName", guest.name},
                                   {"UserRole", std::to_string(guest.role)},
                                   {"UploadCtrlServerUrl", web.url()},
                                   {"DiagnoseUploadUrl", web.url("/diagnosis")},
                                   {"webApiUrl", web.url("/webapi")}});
    // The key holds the same three values that a client names in "getEventParam"; `eventParam`
    // finds the launch values only if all three agree.
    return {HexString(code), inis[{password, confId, user}] = ini, api, siteId, password};
}

WebAnswer WebApi::answer(const WebRequest &request)
{
    // Makes room first, so the list never exceeds a hundred. A body that does not parse is kept
    // too.
    if (posted.size() == mostPosted)
        posted.erase(posted.begin());
    posted.push_back(request.body);
    TiXmlDocument document;
    if (!parseXml(document, request.body))
        return {.status = 400};
    // The password is what follows the last slash of the path: "/webapi/123" gives "123".
    if (const TiXmlElement *const asked = document.FirstChildElement("getEventParam"))
        return {"<getEventParamResponse>"
                + eventParam(request.path.substr(request.path.rfind('/') + 1), textOf(*asked, "eventId"),
                             textOf(*asked, "userId"), textOf(*asked, "siteId"))
                + "</getEventParamResponse>"};
    if (document.FirstChildElement("qaSubmit"))
        return {"<qaSubmitResponse><qaId>" + std::to_string(++lastQuestion) + "</qaId></qaSubmitResponse>"};
    return {"<result>ok</result>"};
}

std::string WebApi::eventParam(const std::string &password, const std::string &confId, const std::string &userId,
                               const std::string &site) const
{
    const auto ini = inis.find({password, confId, userId});
    if (ini == inis.end() || site != std::to_string(siteId))
        return "<result>failed</result><reason>not invited</reason>";
    return "<result>ok</result><param>" + Base64Encode(ini->second) + "</param><iniUrl>" + web.url("/version.ini")
        + "</iniUrl>";
}

}
