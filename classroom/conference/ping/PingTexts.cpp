/*
 * Writes the ping request as a query string and reads the load balancer's XML back into
 * structures. The readers search the text for the few tags and attributes they need instead of
 * building a tree, so they depend on where a search starts and on elements being cut to size.
 * ReadPingResult leaves the further candidates as raw text in its answer, and ReadOtherServers
 * takes such text apart.
 */
#include "classroom/conference/ping/PingTexts.h"

#include "classroom/base/TextUtils.h"

#include <ctime>

namespace {

constexpr auto none = std::string_view::npos;

std::string attribute(std::string_view element, std::string_view name)
{
    return GetXmlAttributeValue(element, name).value_or("");
}

// From the first `start` up to the `end` behind it, or nothing.
std::string_view span(std::string_view text, std::string_view start, std::string_view end, bool withEnd)
{
    const std::size_t first = text.find(start);
    // If the start is missing, first is npos and a search from there finds nothing, so the one
    // test below covers both misses.
    const std::size_t last = text.find(end, first);
    return last == none ? "" : text.substr(first, last - first + (withEnd ? end.size() : 0));
}

std::string selectorQuery(std::string_view selector)
{
    // "a_b" becomes "&idc=a&excepthostid=b", "a+b" becomes "&idc=a&sethostid=b", and "a" or "a_"
    // just "&idc=a". An underscore anywhere decides for the first form, even if there is a plus as
    // well.
    if (selector.empty())
        return {};
    const bool avoids = selector.find('_') != none;
    const std::size_t separator = selector.find(avoids ? '_' : '+');
    std::string query = "&idc=" + UrlEncode(selector.substr(0, separator));
    if (separator != none && separator + 1 < selector.size())
        query += (avoids ? "&excepthostid=" : "&sethostid=") + UrlEncode(selector.substr(separator + 1));
    return query;
}

} // namespace

std::string MakePingQuery(const PingRequest &request)
{
    const CAlbUserPingRequest &ping = request.unit.ping;
    std::string query = "/albcmd/createping?siteid=" + std::to_string(std::int64_t(ping.siteId))
        + "&userid=" + std::to_string(std::int64_t(ping.userId)) + "&confid=" + UrlEncode(ping.confId)
        + "&servicetype=" + std::to_string(ping.serviceType) + selectorQuery(ping.idcSelector);
    // Written as a signed number: 4294967295 goes out as -1.
    if (ping.ipOwner != 0)
        query += "&ipowner=" + std::to_string(std::int32_t(ping.ipOwner));
    if (!request.unit.mainIdc.empty())
        query += "&mainidc=" + UrlEncode(request.unit.mainIdc);
    query += request.unit.isHost ? "&ishost=true" : "&UserRole=" + std::to_string(request.userRole);
    if (ping.failover)
        query += "&failover=true";
    return query + "&ver=1&port=true&public=false&getconfig=true";
}

std::optional<PingAnswer> ReadPingResult(std::string_view xml)
{
    std::size_t position = 0;
    auto element = GetXmlElementValue(xml, position, "PingResult", true);
    if (!element)
        return std::nullopt;
    element->resize(element->find('>')); // the elements within have attributes of the same names
    // Begins as a failure, so that an element without a result attribute is reported as a useless
    // answer and not as an absent one.
    PingAnswer answer{{UC_ERROR_FAILURE}};
    PingResult &chosen = answer.chosen;
    const auto result = GetXmlAttributeValue(*element, "result");
    if (!result)
        return answer;
    // Taken from the whole text and before the verdict is looked at, so a refusal carries the
    // configuration too.
    chosen.configuration = span(xml, "<conf", "</conf>", true);
    if (*result != "succeeded") {
        // A reason of 0 would pass for success.
        if (const int reason = int(LeadingNumber(attribute(*element, "reason"))))
            chosen.result = reason;
        return answer;
    }
    chosen.result = UC_OK;
    chosen.connectServer = attribute(*element, "connectsvr");
    chosen.topServer = attribute(*element, "topsvr");
    chosen.ipOwner = int(LeadingNumber(attribute(*element, "ipowner")));
    chosen.idcId = attribute(*element, "idcid");
    // The presence of the attribute counts, not its value: an empty host id still brings the other
    // servers along.
    if (const auto hostId = GetXmlAttributeValue(*element, "hostid")) {
        chosen.hostId = *hostId;
        answer.otherServers = span(xml, "<other", "</PingResult>", false);
    }
    return answer;
}

std::optional<std::vector<IDCEntry>> ReadPingInfo(std::string_view xml)
{
    std::size_t position = 0;
    const auto document = GetXmlElementValue(xml, position, "pinginfo", true);
    if (!document)
        return std::nullopt;
    std::vector<IDCEntry> entries;
    // The search starts at the 11th character, behind the 10 of the opening tag.
    position = std::string_view("<pinginfo>").size(); // its own tag would pass for a "ping"
    while (const auto ping = GetXmlElementValue(*document, position, "ping", true)) {
        const std::string url = attribute(*ping, "url"), id = attribute(*ping, "idc");
        const std::string owner = attribute(*ping, "ipowner");
        if (url.empty() || id.empty() || owner.empty())
            return std::nullopt;
        entries.push_back({url, id, std::uint16_t(LeadingNumber(owner))});
    }
    return entries;
}

IDCEntry PingCandidate::MakeEntry(const std::string &confId, const std::string &fileName) const
{
    const std::size_t scheme = server.find("://");
    const std::string address = scheme == none ? server : server.substr(scheme + 3);
    return {"http://" + address.substr(0, address.find(':')) + "/routing/" + UrlEncode(confId) + '_'
                + std::to_string(std::uint32_t(std::time(nullptr))) + '/' + fileName,
            GetId(), std::uint16_t(ipOwner)};
}

OtherServers ReadOtherServers(std::string_view xml)
{
    OtherServers others;
    for (std::string_view element; !(element = span(xml, "<other", "/>", true)).empty();) {
        // The element is a view into the same text, so its end gives the length to drop. Each pass
        // thus shortens the text and the loop ends.
        xml.remove_prefix(std::size_t(element.end() - xml.begin()));
        // The first file name found serves all candidates. If the first element has none the loop
        // stops there and the list stays empty, while an element without a server is merely passed
        // over.
        if (others.fileName.empty())
            others.fileName = attribute(element, "filename");
        if (others.fileName.empty())
            break;
        if (const std::string server = attribute(element, "svr"); !server.empty())
            others.candidates.push_back({server, attribute(element, "idcid"), attribute(element, "hostid"),
                                         std::uint32_t(LeadingNumber(attribute(element, "ipowner")))});
    }
    return others;
}
