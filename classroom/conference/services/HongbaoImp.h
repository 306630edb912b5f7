#pragma once

#include "classroom/base/ReferenceControlTimerDelete.h"
#include "classroom/conference/services/ConferenceIdentity.h"
#include "classroom/conference/services/HongbaoAnswer.h"
#include "classroom/net/http/HttpRequest.h"

#include <deque>

/// The client of the red-envelope and tip service: each operation is one GET, and they go one after the other. It lives
/// on the main thread.
class CHongbaoImp final : public CReferenceControlTimerDeleteT<IHongBao>, private IHttpRequestSink
{
public:
    CHongbaoImp(std::string address, ConferenceIdentity identity, const std::string &userName, IHongBaoSink &sink);
    ~CHongbaoImp() override;

    /// The client that was made last, if it is still held and serves this user in this conference. The room that
    /// follows a rejoin takes it over.
    [[nodiscard]] static CSmartPointer<CHongbaoImp> GetCurrent(const ConferenceIdentity &identity);

    void UpdateUserName(const std::string &name);

    int QueryBalance() override;
    int CreateHongbao(std::uint32_t sum, std::uint32_t count, std::uint32_t timeLimit, bool fixed,
                      const std::string &comment, std::string &id) override;
    int CreateHongbaoToUser(std::uint32_t sum, std::uint32_t timeLimit, std::uint64_t toUserId,
                            const std::string &toUserName, const std::string &comment, std::string &id) override;
    int GrabHongbao(const std::string &strHongbaoID) override;
    int QueryHongbaoGrabLog(const std::string &strHongbaoID) override;
    int QueryHongbaoList() override;
    int QueryUserGrabLog() override;
    int QueryTipTotalAmount() override;
    int QueryTipTopList(std::uint32_t most) override;

private:
    struct Request {
        HongbaoRequestType type;
        std::string query;
        std::string id{}; // of the envelope
    };

    std::string ConferenceQuery() const;
    std::string UserQuery() const;
    std::string CreateQuery(std::uint32_t sum, std::uint32_t count, HongbaoType type, std::uint32_t timeLimit,
                            std::string &id);
    int SendRequest(Request request);
    int SendHead();
    void OnRequestEnd(int result, IHttpRequest &, CDataPackage &data) override;
    void OnReleased() override;

    static inline CHongbaoImp *current = nullptr;

    IHongBaoSink &sink;
    const std::string address;
    const ConferenceIdentity identity;
    std::string userName;
    std::uint32_t lastIdTick = 0;
    CSmartPointer<IHttpRequest> http = CreateNetHttpRequest();
    std::deque<Request> m_reqList; // the head is on the wire
};
