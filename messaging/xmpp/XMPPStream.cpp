#include "messaging/xmpp/XMPPStream.h"

#include "messaging/base/CPLogServer.h"

using namespace std::chrono_literals;

namespace {

const char streams[] = "http://etherx.jabber.org/streams";
const char tls[] = "urn:ietf:params:xml:ns:xmpp-tls";
const char saslNamespace[] = "urn:ietf:params:xml:ns:xmpp-sasl";
const char binding[] = "urn:ietf:params:xml:ns:xmpp-bind";
const char session[] = "urn:ietf:params:xml:ns:xmpp-session";

constexpr auto longestSilence = 60s;

}

std::optional<XMPPStreamError> XMPPStream::connectWithTimeout(std::optional<Clock::Duration> timeout)
{
    if (current != State::Disconnected)
        return XMPPStreamError{XMPPStreamError::Busy, "The stream is already connected or connecting"};
    if (myJID.isEmpty() || hostName.isEmpty())
        return XMPPStreamError{XMPPStreamError::Other, "The stream has no address or no host"};

    isCompressed = isPasswordAccepted = false;
    wire = new XMPPWire(this);
    connect(wire, &XMPPWire::connected, this, [this] {
        setState(State::Negotiating);
        open();
    });
    connect(wire, &XMPPWire::secured, this, [this] {
        qCInfo(chirpa, "TLS certificate successed.");
        open();
    });
    connect(wire, &XMPPWire::received, this, &XMPPStream::receive);
    connect(wire, &XMPPWire::failed, this, &XMPPStream::end);
    setState(State::Connecting);
    if (timeout)
        patience.set(*timeout, [this] { giveUp("The connect has timed out"); });
    wire->connectTo(hostName, hostPort);
    return {};
}

void XMPPStream::disconnectAfterSending()
{
    if (wire)
        std::exchange(wire, nullptr)->close();
    patience.cancel();
    nextStep = nullptr;
    sasl.reset();
    setState(State::Disconnected);
}

void XMPPStream::end(const XMPPStreamError &error)
{
    disconnectAfterSending();
    emit didDisconnect(error);
}

bool XMPPStream::send(const XMPPElement &stanza)
{
    if (current != State::Authenticated)
        return false;
    qCDebug(chirpaTrace, "SEND: <%s>", qPrintable(stanza.name));
    wire->write(stanza.toXml());
    return true;
}

void XMPPStream::setKeepAliveInterval(Clock::Duration interval)
{
    if (current == State::Authenticated)
        wire->keepAlive(interval);
}

void XMPPStream::setState(State state)
{
    if (const State before = std::exchange(current, state); before != state)
        emit stateChanged(state, before);
}

void XMPPStream::receive(const XMPPElement &element)
{
    qCDebug(chirpaTrace, "RECV: <%s>", qPrintable(element.name));
    if (element.is("error")) {
        emit didReceiveError(element);
        giveUp("The server has ended the stream: " + element.children.value(0).name);
    } else if (current == State::Authenticated) {
        emit didReceiveStanza(element);
    } else if (const Step step = std::exchange(nextStep, nullptr)) {
        (this->*step)(element);
    }
}

void XMPPStream::await(Step step)
{
    nextStep = step;
    patience.set(longestSilence, [this] { giveUp("The server does not answer"); });
}

void XMPPStream::ask(const XMPPElement &request, Step step)
{
    qCDebug(chirpaTrace, "SEND: <%s>", qPrintable(request.name));
    wire->write(request.toXml());
    await(step);
}

void XMPPStream::open()
{
    wire->openStream(myJID.domain());
    await(&XMPPStream::takeFeatures);
}

void XMPPStream::takeFeatures(const XMPPElement &offered)
{
    if (!offered.is("features", streams))
        return giveUp("The server does not tell its features");
    features = offered;
    if (needsTls())
        ask(XMPPElement("starttls", tls), &XMPPStream::takeTlsAnswer);
    else if (options.tls == Tls::Always && !wire->isEncrypted())
        giveUp("The server offers no TLS, and is too far away for a link without it");
    else if (options.wantsCompression && !isCompressed
             && std::ranges::any_of(features.children, XMPPZIPCompressor::isSupportCompressionNode))
        ask(XMPPZIPCompressor::generateCompressionRequest(), &XMPPStream::takeCompressionAnswer);
    else
        goOnWithFeatures();
}

bool XMPPStream::needsTls() const
{
    const XMPPElement &offer = features.child("starttls", tls);
    return offer && !wire->isEncrypted() && !isCompressed && !isPasswordAccepted
        && (options.tls != Tls::IfNeeded || offer.has("required") || mechanism().isEmpty());
}

void XMPPStream::takeTlsAnswer(const XMPPElement &answer)
{
    if (!answer.is("proceed", tls))
        return giveUp("The server refuses TLS");
    await(nullptr);
    wire->secure(myJID.domain(), options.authorityFile);
}

void XMPPStream::takeCompressionAnswer(const XMPPElement &answer)
{
    if (!XMPPZIPCompressor::isSetupCompressionSuccess(answer))
        return goOnWithFeatures();
    isCompressed = true;
    wire->compress();
    open();
}

void XMPPStream::goOnWithFeatures()
{
    if (isPasswordAccepted) {
        XMPPElement bind("bind", binding);
        if (myJID.isFull())
            bind.addText("resource", myJID.resource());
        return ask(XMPPElement::iq("set", {}, "bind").add(bind), &XMPPStream::takeBindAnswer);
    }
    if (mechanism().isEmpty())
        return giveUp(wire->isEncrypted() ? "The server knows none of our ways to log in"
                                          : "The server offers no TLS, and the password is not sent without it");
    patience.cancel();
    setState(State::Ready);
    emit didConnect();
}

QString XMPPStream::mechanism() const
{
    QStringList offered;
    for (const XMPPElement &mechanism : features.child("mechanisms", saslNamespace).children)
        offered << mechanism.text;
    return SaslLogin::choose(offered, wire->isEncrypted());
}

void XMPPStream::authenticate(const QString &password)
{
    if (current != State::Ready)
        return;
    setState(State::Authenticating);
    const auto first = sasl.emplace(mechanism(), myJID, password).step({});
    if (!first)
        return giveUp("The login cannot begin");
    ask(XMPPElement("auth", saslNamespace).set("mechanism", mechanism()).setText(*first), &XMPPStream::takeSaslAnswer);
}

void XMPPStream::takeSaslAnswer(const XMPPElement &answer)
{
    if (answer.is("failure", saslNamespace)) {
        if (answer.has("temporary-auth-failure"))
            return giveUp("The server cannot check the password now");
        disconnectAfterSending();
        return emit didNotAuthenticate();
    }
    if (answer.is("success", saslNamespace) && sasl->accepts(answer.text)) {
        sasl.reset();
        isPasswordAccepted = true;
        return open();
    }
    const auto response = answer.is("challenge", saslNamespace) ? sasl->step(answer.text) : std::nullopt;
    if (!response)
        return giveUp("The server has not proved that it knows the account");
    ask(XMPPElement("response", saslNamespace).setText(*response), &XMPPStream::takeSaslAnswer);
}

void XMPPStream::takeBindAnswer(const XMPPElement &answer)
{
    const XMPPJID given(answer.child("bind", binding).child("jid").text);
    if (answer.type() != u"result" || given.isEmpty())
        return giveUp("The server refuses the resource");
    myJID = given;
    if (const XMPPElement &offer = features.child("session", session); offer && !offer.has("optional"))
        ask(XMPPElement::iq("set", {}, "session").add(XMPPElement("session", session)), &XMPPStream::takeSessionAnswer);
    else
        takeSessionAnswer(answer);
}

void XMPPStream::takeSessionAnswer(const XMPPElement &answer)
{
    // A message that comes too early gets no receipt, and so comes again.
    if (!answer.is("iq") || answer.type() == u"get" || answer.type() == u"set") {
        nextStep = &XMPPStream::takeSessionAnswer;
        return;
    }
    if (answer.type() != u"result")
        return giveUp("The server refuses the session");
    patience.cancel();
    setState(State::Authenticated);
    emit didAuthenticate();
}
