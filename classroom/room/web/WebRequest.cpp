#include "classroom/room/web/WebRequest.h"

#include "classroom/net/Connector.h"

bool CWebRequest::SetUrl(const std::string &address)
{
    CHttpUrl parsed;
    if (!parsed.Initialize(address) || parsed.GetScheme() == "file")
        return false;
    url = parsed;
    return true;
}

std::string CWebRequest::FullPath(const std::string &path) const
{
    if (path.empty())
        return url.GetPath();
    const std::string base = url.GetPath().substr(0, url.GetPath().find('?'));
    return base == "/" ? path : base + path;
}

void CWebRequest::Send(const std::string &path, const std::string &text, int timeoutSeconds)
{
    UC_LOG(Info, "CWebRequest::SendRequest, path=" << MaskUrl(path) << ", length=" << text.size() << " this=" << this);
    if (client && !client->GetUrl().HasSameOrigin(url))
        Reset();
    body = text;
    m_bSendData = true;
    if (timeoutSeconds > 0)
        timeout.Schedule(std::chrono::seconds(timeoutSeconds), 1, [this] { End(TimedOut); });
    const bool isConnected = bool(client);
    if (!isConnected)
        client = CHttpManager::CreateHttpClient(url, IsWebPort(url.GetPort()));
    client->SetPath(FullPath(path));
    client->SetMethod(body.empty() ? "GET" : "POST");
    if (isConnected)
        Transmit();
    else if (client->AsyncOpen(*this) != UC_OK)
        timeout.Schedule({}, 1, [this] { End(NoConnection); });
}

void CWebRequest::Transmit()
{
    if (CDataPackage package(body); client->SendData(package) != UC_OK)
        timeout.Schedule({}, 1, [this] { End(Broken); });
}

void CWebRequest::OnConnect(int result, IHttpClient &)
{
    UC_LOG(Info, "CWebRequest::OnConnect, inResult=" << result << " this=" << this);
    if (result == UC_OK)
        Transmit();
    else
        End(NoConnection);
}

void CWebRequest::OnReceive(CDataPackage &package, ITransport &)
{
    const int status = client->GetResponseStatus();
    const bool keepAlive = GetOption<std::int64_t>(*client, TP_OPT_HTTP_KEEP_ALIVE).value_or(0);
    UC_LOG(Info, "CWebRequest::OnReceive,bKeepAlive=" << keepAlive << ", nStatus=" << status << " this=" << this);
    End(status == 200 ? Answered : Refused, package.FlattenPackage(), keepAlive && status == 200 && m_bSendData);
}

void CWebRequest::OnDisconnect(int reason, ITransport &)
{
    UC_LOG(Info, "CWebRequest::OnDisconnect,inReason=" << reason << ",m_bSendData=" << m_bSendData << " this=" << this);
    End(reason == UC_ERROR_BAD_RESPONSE || client->WantsLogin() ? Refused : Broken);
}

void CWebRequest::End(Outcome outcome, const std::string &reply, bool keepAlive)
{
    const bool isWanted = std::exchange(m_bSendData, false);
    if (keepAlive)
        timeout.Cancel();
    else
        Reset();
    if (isWanted)
        Response{response}(outcome, reply);
}

void CWebRequest::Reset()
{
    timeout.Cancel();
    m_bSendData = false;
    if (const auto last = std::exchange(client, nullptr))
        last->Disconnect(UC_OK);
}
