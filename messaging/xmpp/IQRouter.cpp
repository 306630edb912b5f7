#include "messaging/xmpp/IQRouter.h"

#include "messaging/xmpp/ChatStanzas.h"

namespace {

const char discoInfo[] = "http://jabber.org/protocol/disco#info";

XMPPElement capabilities()
{
    XMPPElement query("query", discoInfo);
    query.add(XMPPElement("identity").set("category", "client").set("type", "phone"));
    for (const QString &feature : {QString(discoInfo), stanzas::receipts, QString("http://jabber.org/protocol/muc")})
        query.add(XMPPElement("feature").set("var", feature));
    return query;
}

}

void IQRouter::request(const XMPPElement &iq, Clock::Duration timeout, XMPPManager::Answer answered)
{
    const QString id = iq.id();
    if (requests.contains(id) || !link.send(iq))
        return answered({});
    Request &request = requests[id];
    request.asked = iq.to();
    request.answered = std::move(answered);
    request.timeout.set(timeout, [this, id] { finish(id, {}); });
}

void IQRouter::addHandler(const QPointer<const QObject> &owner, XMPPManager::IQHandler handler)
{
    handlers.removeIf([](const Handler &known) { return !known.owner; });
    handlers.append({owner, std::move(handler)});
}

void IQRouter::receive(const XMPPElement &iq)
{
    const bool isAnswer = iq.type() == u"result" || iq.type() == u"error";
    if (const auto asked = requests.find(iq.id()); isAnswer && asked != requests.end()) {
        if (isFrom(asked->second.asked, iq))
            finish(iq.id(), iq);
        return;
    }
    for (const Handler &handler : QList(handlers))
        if (handler.owner && handler.takes(iq))
            return;
    if (iq.type() == u"get" || iq.type() == u"set")
        answerByOurselves(iq);
}

void IQRouter::abandonRequests()
{
    while (!requests.empty())
        finish(requests.begin()->first, {});
}

void IQRouter::finish(const QString &id, const XMPPElement &answer) { requests.extract(id).mapped().answered(answer); }

// Our server may answer for anybody, also in the name of the account; nobody else may.
bool IQRouter::isFrom(const XMPPJID &asked, const XMPPElement &answer) const
{
    return link.isFromOwnServer(answer) || (!asked.isEmpty() && answer.from().bare() == asked.bare());
}

void IQRouter::answerByOurselves(const XMPPElement &iq)
{
    XMPPElement answer = XMPPElement::iq("result", iq.attribute("from"), iq.id());
    if (iq.type() == u"get" && iq.has("query", discoInfo)) {
        answer.add(capabilities());
    } else {
        answer.set("type", "error").children = iq.children.mid(0, 1);
        answer.add(XMPPElement("error")
                       .set("type", "cancel")
                       .set("code", "501")
                       .add(XMPPElement("feature-not-implemented", "urn:ietf:params:xml:ns:xmpp-stanzas")));
    }
    link.send(answer);
}
