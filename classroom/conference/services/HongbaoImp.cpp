/*
 * Queues the calls to the envelope service and sends them one at a time through a single HTTP
 * request object. Each operation builds its query and hands it to SendRequest, which sends at once
 * only if the queue was empty. OnRequestEnd reports the answer to the head, removes it and sends
 * the next. The head stays in m_reqList while it is under way, so a list that is not empty means
 * that the line is busy.
 */
#include "classroom/conference/services/HongbaoImp.h"

#include "classroom/base/TextUtils.h"

using enum HongbaoRequestType;
using std::to_string;

namespace {

constexpr int retries = 100;

std::string commentQuery(const std::string &comment) { return comment.empty() ? "" : "&comment=" + UrlEncode(comment); }

} // namespace

CHongbaoImp::CHongbaoImp(std::string address, ConferenceIdentity identity, const std::string &userName,
                         IHongBaoSink &sink)
    : sink(sink), address(address.ends_with('/') ? address : address + '/'), identity(std::move(identity)),
      userName(userName)
{
    // A plain pointer that holds no reference, which is why OnReleased has to clear it.
    current = this;
}

CHongbaoImp::~CHongbaoImp() { UC_LOG(Info, "CHongbaoImp::~CHongbaoImp this=" << this); }

void CHongbaoImp::OnReleased()
{
    // A newer client may have taken the place already, and then it must stay.
    if (current == this)
        current = nullptr;
    http = nullptr;
    // The empty list is also the sign by which OnRequestEnd sees that the sink let go of this
    // client during a report.
    m_reqList.clear();
}

CSmartPointer<CHongbaoImp> CHongbaoImp::GetCurrent(const ConferenceIdentity &identity)
{
    return current && current->identity == identity ? current : nullptr;
}

void CHongbaoImp::UpdateUserName(const std::string &name)
{
    UC_LOG(Info, "CHongbaoImp::UpdateUserName,strUserName=" << name << " this=" << this);
    // Counts for later calls only: queries that already wait were built with the old name.
    userName = name;
}

int CHongbaoImp::QueryBalance() { return SendRequest({Balance, "getConfBalance?" + ConferenceQuery()}); }

int CHongbaoImp::CreateHongbao(std::uint32_t sum, std::uint32_t count, std::uint32_t timeLimit, bool fixed,
                               const std::string &comment, std::string &id)
{
    // CreateQuery also fills in id, so it must run before the request copies it. The caller thus
    // knows the id before the service has answered.
    const std::string query = CreateQuery(sum, count, fixed ? HONGBAO_FIXED : HONGBAO_RANDOM, timeLimit, id);
    return SendRequest({Create, query + commentQuery(comment), id});
}

int CHongbaoImp::CreateHongbaoToUser(std::uint32_t sum, std::uint32_t timeLimit, std::uint64_t toUserId,
                                     const std::string &toUserName, const std::string &comment, std::string &id)
{
    // The count is 1, as there is one recipient. A time limit of 0 selects
    // HONGBAO_TO_USER_NO_LIMIT.
    const std::string query = CreateQuery(sum, 1, timeLimit ? HONGBAO_TO_USER : HONGBAO_TO_USER_NO_LIMIT, timeLimit, id)
        + "&touserid=" + to_string(toUserId) + "&tousername=" + (toUserName.empty() ? "any" : UrlEncode(toUserName));
    return SendRequest({CreateToUser, query + commentQuery(comment), id});
}

int CHongbaoImp::GrabHongbao(const std::string &strHongbaoID)
{
    UC_CHECK(!strHongbaoID.empty(), UC_ERROR_INVALID_ARGUMENT);
    return SendRequest({Grab, "grabHongbao?hongbaoid=" + UrlEncode(strHongbaoID) + UserQuery(), strHongbaoID});
}

int CHongbaoImp::QueryHongbaoGrabLog(const std::string &strHongbaoID)
{
    UC_CHECK(!strHongbaoID.empty(), UC_ERROR_INVALID_ARGUMENT);
    return SendRequest({GrabLog, "getHongbaoGrabLog?hongbaoid=" + UrlEncode(strHongbaoID), strHongbaoID});
}

int CHongbaoImp::QueryHongbaoList() { return SendRequest({List, "getHongbaoList?" + ConferenceQuery()}); }

int CHongbaoImp::QueryUserGrabLog()
{
    return SendRequest({UserGrabLog, "getUserGrabLog?userid=" + to_string(identity.userId) + '&' + ConferenceQuery()});
}

int CHongbaoImp::QueryTipTotalAmount() { return SendRequest({TipTotal, "getConfTipTotalAmount?" + ConferenceQuery()}); }

int CHongbaoImp::QueryTipTopList(std::uint32_t most)
{
    return SendRequest({TipTop, "getConfTipTuhaoList?" + ConferenceQuery() + "&maxnbr=" + to_string(most)});
}

std::string CHongbaoImp::ConferenceQuery() const
{
    // Begins without '&', whereas UserQuery begins with one; this one can follow '?' directly.
    return "siteid=" + to_string(identity.siteId) + "&confid=" + UrlEncode(identity.confId)
        + "&servicetype=" + to_string(identity.serviceType) + "&alb=" + UrlEncode(identity.albAddress);
}

std::string CHongbaoImp::UserQuery() const
{
    return "&userid=" + to_string(identity.userId) + "&username=" + UrlEncode(userName);
}

std::string CHongbaoImp::CreateQuery(std::uint32_t sum, std::uint32_t count, HongbaoType type, std::uint32_t timeLimit,
                                     std::string &id)
{
    // Two envelopes of one millisecond would be one to the service.
    lastIdTick = std::max(GetTickCount(), lastIdTick + 1);
    // With site 12 and user 34, two calls at tick 5000 give 50001234 and 50011234, since
    // lastIdTick always moves on by at least 1.
    id = to_string(lastIdTick) + to_string(identity.siteId) + to_string(identity.userId);
    return "createHongbao?id=" + id + '&' + ConferenceQuery() + UserQuery() + "&sum=" + to_string(sum)
        + "&count=" + to_string(count) + "&type=" + to_string(type) + "&timelimit=" + to_string(timeLimit);
}

int CHongbaoImp::SendRequest(Request request)
{
    UC_LOG(Info,
           "CHongbaoImp::SendRequest 1 request RequestType=" << request.type << " strID=" << request.id
                                                             << " m_reqList.size()=" << m_reqList.size()
                                                             << " this=" << this);
    m_reqList.push_back(std::move(request));
    // Behind another request this answers UC_OK unsent, and a later failure to send reaches the
    // sink instead. An error can only arise when the new request is alone in the list, so clearing
    // drops no other.
    const int result = m_reqList.size() == 1 ? SendHead() : UC_OK;
    if (result != UC_OK)
        m_reqList.clear();
    return result;
}

int CHongbaoImp::SendHead()
{
    const Request &head = m_reqList.front();
    UC_LOG(Info,
           "CHongbaoImp::SendRequest 2 request RequestType=" << head.type << " strID=" << head.id << " RequestUrl="
                                                             << MaskUrl(address + head.query) << " this=" << this);
    return http->Get(address + head.query, *this, retries);
}

void CHongbaoImp::OnRequestEnd(int result, IHttpRequest &, CDataPackage &data)
{
    UC_LOG(Info,
           "CHongbaoImp::OnRequestEnd rv=" << result << " length=" << data.GetPackageLength() << " this=" << this);
    std::string body = data.FlattenPackage();
    // A waiting request that cannot be sent is answered as one that failed.
    do {
        const Request answered = m_reqList.front(); // it stays the head, so that what the sink asks queues behind it
        // Only the first round has a body to report; exchange empties it, so that requests which
        // fail to be sent in later rounds do not get the answer of another. The request was copied
        // because the sink may clear the list during this call.
        ReportHongbaoAnswer(answered.type, answered.id, std::exchange(body, {}), sink);
        if (!m_reqList.empty()) // else the sink has let go of this
            m_reqList.pop_front();
    } while (!m_reqList.empty() && SendHead() != UC_OK);
}
