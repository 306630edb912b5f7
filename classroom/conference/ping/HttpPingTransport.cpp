/*
 * Connects to every address at once, sends the request to the first client that connects and turns
 * the reply into a result, a list to measure or a failure. The step in hand sets the retry timer,
 * so a stalled one ends in a fresh attempt. The client list is the shared state: all racers at
 * first, the winner alone after a connection stands.
 */
#include "classroom/conference/ping/HttpPingTransport.h"

#include "classroom/base/TextUtils.h"
#include "classroom/net/Connector.h"

namespace {

constexpr std::chrono::seconds longestAnswer{60};

} // namespace

void CHttpPingTransport::Connect()
{
    // Set before the loop, since Lose may ask for the shorter delay in it, which must not be
    // overwritten by 30 seconds.
    RetryAfter(longestAttempt);
    for (const CHttpUrl &url : urls) {
        UC_LOG(Info, "CHttpPingTransport::Connect,addr=" << url.GetHostPort() << " this=" << this);
        const auto client = CHttpManager::CreateHttpClient(url, IsWebPort(url.GetPort()));
        clients.push_back(client);
        if (client->AsyncOpen(*this) != UC_OK)
            Lose(*client);
    }
}

void CHttpPingTransport::KeepOnly(const ITransport *kept)
{
    // The list is swapped for an empty one first, so it can be refilled while the old one is
    // walked. With a null argument nothing matches and all are disconnected.
    for (const auto &client : std::exchange(clients, {}))
        if (client.get() == kept)
            clients.push_back(client);
        else
            client->Disconnect(UC_OK);
}

void CHttpPingTransport::Lose(const ITransport &client)
{
    std::erase_if(clients, [&](const auto &each) { return each.get() == &client; });
    if (clients.empty())
        RetryAfter(afterFailure);
}

void CHttpPingTransport::OnConnect(int result, IHttpClient &client)
{
    UC_LOG(Info, "CHttpPingTransport::OnConnect, inResult=" << result << " this=" << this);
    if (result != UC_OK)
        return Lose(client);
    KeepOnly(&client);
    client.SetOption(TP_OPT_TRANSPORT_TCP_NODELAY, 0);
    CDataPackage noBody;
    RetryAfter(client.SendData(noBody) == UC_OK ? longestAnswer : afterFailure);
}

void CHttpPingTransport::OnReceive(CDataPackage &package, ITransport &)
{
    RetryAfter(afterFailure); // in case this is nothing that ends the ping
    const PingAnswer useless{{UC_ERROR_FAILURE}};
    // The front client is the one that answers, since OnConnect has thrown out the others.
    if (const int status = clients.front()->GetResponseStatus(); status != 200) {
        UC_LOG(Warn, "CHttpPingTransport::OnReceive,wrong status=" << status << " this=" << this);
        return Answer(useless);
    }
    const std::string xml = package.FlattenPackage();
    // The configuration in it holds passwords.
    UC_LOG(Info, "CHttpPingTransport::OnReceive, strXML len=" << xml.size() << " this=" << this);
    if (const auto answer = ReadPingResult(xml))
        Answer(*answer);
    else if (std::size_t start = 0; GetXmlElementValue(xml, start, "pinginfo", true))
        owner.HandlePingInfo(xml);
    else
        Answer(useless);
}

void CHttpPingTransport::OnDisconnect(int, ITransport &client)
{
    UC_LOG(Info, "CHttpPingTransport::OnDisconnect this=" << this);
    Lose(client);
}
