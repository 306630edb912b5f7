#include "service/classroom/Balancer.h"

#include "classroom/conference/idc/IDCEntry.h"

namespace service::classroom {

namespace {

std::string everythingEnabled(const std::string &envelopeUrl)
{
    std::string xml = "<conf>\n<license site=\"1000\" conf=\"1000\" panelist=\"100\"/>\n";
    xml += "<video enable=\"true\" maxsize=\"40\" maxfps=\"15\"/>\n"; // 640 x 480
    for (const char *module : {"audio", "doc", "chat", "qa", "vote", "as", "ft", "broadcast", "lod"})
        xml += std::string("<") + module + " enable=\"true\"/>\n";
    return xml + "<hongbao enable=\"true\"><api>" + envelopeUrl + "</api></hongbao>\n</conf>";
}

}

Balancer::Balancer(std::span<const ConferenceNode> nodes, Timetable &timetable, Reception &reception, WebPort &web)
    : nodes(nodes), timetable(timetable), reception(reception),
      usualConfiguration(everythingEnabled(web.url("/hongbao/")))
{
    web.handlers["/albcmd/createping"] = [this](const WebRequest &request) { return answerOverHttp(request); };
    web.handlers["/routing/"] = [](const WebRequest &) { return WebAnswer{"ok"}; };
}

void Balancer::accept(Link &link)
{
    link.received = [this, &link](CDataPackage &message) {
        const CAlbPingBase pdu = CAlbPingBase::Decode(message);
        const auto *const request = pdu.As<CAlbUserPingCreateRequest>();
        if (!request || !reception.admit(pdu))
            return;
        if (timetable.admit(request->ping.confId, request->ping.password, request->ping.userId))
            link.send(choose(request->ping.confId));
        else
            link.send(CAlbPingResponse{WrongPassword});
    };
}

// This road carries no password; the conference server checks it.
std::optional<WebAnswer> Balancer::answerOverHttp(const WebRequest &request)
{
    CAlbUserPingCreateRequest unit{.mainIdc = request.text("mainidc"), .isHost = request.query.contains("ishost")};
    unit.ping = {.siteId = request.number("siteid"),
                 .confId = request.text("confid"),
                 .userId = request.number("userid"),
                 .idcSelector = request.text("idc"),
                 .failover = request.query.contains("failover")};
    if (!reception.admit(AnyPdu(unit)))
        return std::nullopt;
    const CAlbPingResponseEx chosen = choose(unit.ping.confId);
    if (chosen.response.result != UC_OK)
        return WebAnswer{"<PingResult result=\"failed\" reason=\"" + std::to_string(chosen.response.result) + "\"/>"};
    return WebAnswer{"<PingResult result=\"succeeded\" connectsvr=\"" + chosen.response.connectServer + "\" topsvr=\""
                     + chosen.response.topServer + "\" ipowner=\"" + std::to_string(chosen.ipOwner) + "\" idcid=\""
                     + chosen.idcId + "\" hostid=\"" + chosen.hostId + "\">\n" + chosen.configuration
                     + "\n</PingResult>"};
}

CAlbPingResponseEx Balancer::choose(const std::string &confId) const
{
    if (const std::uint32_t refusal = reception.refusal(ALB_CREATE_PING))
        return {.response = {refusal}};
    const Timetable::Entry entry = timetable.find(confId);
    const ConferenceNode &node = nodes[entry.server];
    const std::string server = "tcp://" + node.port.address();
    return {.response = {UC_OK, server, server},
            .ipOwner = ISP_ANY,
            .idcId = "local",
            .configuration = entry.classroom.configuration.empty() ? usualConfiguration : entry.classroom.configuration,
            .hostId = node.hostId()};
}

}
