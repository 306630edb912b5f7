#pragma once

#include "classroom/base/ReferenceControl.h"

#include <string>
#include <vector>

// Red envelopes: an amount that the users of a classroom grab in shares, or that one gives to another.

enum HongbaoType : std::int32_t { HONGBAO_RANDOM, HONGBAO_FIXED, HONGBAO_TO_USER, HONGBAO_TO_USER_NO_LIMIT };

struct CHongbaoInfo {
    std::string id;
    std::int64_t userId = 0;
    std::string userName;
    std::uint32_t sum = 0, count = 0, timeLimit = 0;
    std::int32_t type = 0;
    std::int64_t createTime = 0;
    std::string comment;
    std::int32_t state = 0, countLeft = 0;
    std::uint32_t balance = 0;
    std::int64_t toUserId = 0;
    std::string toUserName;
};

/// A share of one envelope, and who took it.
struct CGrabInfo {
    std::int64_t userId = 0;
    std::string userName;
    std::int64_t time = 0;
    std::uint32_t amount = 0;
    bool best = false;
};

/// A share that the own user took, and whose it was.
struct CUserGrabInfo {
    std::string hongbaoId;
    std::int64_t time = 0;
    std::uint32_t amount = 0;
    std::int64_t senderId = 0;
    std::string senderName;
    bool best = false;
};

struct TipEntry {
    std::int64_t userId = 0;
    std::string userName;
    std::uint32_t total = 0;
};

/// A result is 0, the service's own error, or UC_ERROR_FAILURE. A list without a result is empty after a failure.
class IHongBaoSink
{
public:
    virtual void OnQueryBalance(int result, std::uint32_t balance) = 0;
    virtual void OnCreateHongbaoResult(int result, const std::string &id) = 0;
    virtual void OnGrabHongbao(int result, const std::string &id, std::uint32_t amount) = 0;
    virtual void OnQueryHongbaoList(const std::vector<CHongbaoInfo> &list) = 0;
    virtual void OnQueryHongbaoGrabList(const std::string &id, const std::vector<CGrabInfo> &list) = 0;
    virtual void OnQuerySelfGrabList(const std::vector<CUserGrabInfo> &list) = 0;
    virtual void OnQueryTipTotalAmount(int result, std::uint32_t total) = 0;
    virtual void OnQueryTipTopList(int result, const std::vector<TipEntry> &list) = 0;

protected:
    ~IHongBaoSink() = default;
};

/// Each operation that answers 0 is answered once at the sink, later and in order, unless the last reference goes
/// first.
class IHongBao : public IReferenceControl
{
public:
    virtual int QueryBalance() = 0;
    virtual int CreateHongbao(std::uint32_t sum, std::uint32_t count, std::uint32_t timeLimit, bool fixed,
                              const std::string &comment, std::string &id) = 0;
    virtual int CreateHongbaoToUser(std::uint32_t sum, std::uint32_t timeLimit, std::uint64_t toUserId,
                                    const std::string &toUserName, const std::string &comment, std::string &id) = 0;
    virtual int GrabHongbao(const std::string &strHongbaoID) = 0;
    virtual int QueryHongbaoGrabLog(const std::string &strHongbaoID) = 0;
    virtual int QueryHongbaoList() = 0;
    virtual int QueryUserGrabLog() = 0;
    virtual int QueryTipTotalAmount() = 0;
    virtual int QueryTipTopList(std::uint32_t most) = 0;
};
