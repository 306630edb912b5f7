#pragma once

#include "classroom/conference/services/HongBao.h"

#include <functional>
#include <sstream>

/// Writes down each answer of the red-envelope client as a line.
struct HongbaoDiary : IHongBaoSink {
    std::vector<std::string> lines;
    std::function<void()> noted = [] {};

    void OnQueryBalance(int result, std::uint32_t balance) override { note(words("balance", result, balance)); }
    void OnCreateHongbaoResult(int result, const std::string &id) override { note(words("created", result, id)); }
    void OnGrabHongbao(int result, const std::string &id, std::uint32_t amount) override
    {
        note(words("grabbed", result, id, amount));
    }
    void OnQueryHongbaoList(const std::vector<CHongbaoInfo> &list) override
    {
        note("envelopes", list, [](const CHongbaoInfo &each) {
            return words(each.id, each.userId, each.userName, each.sum, each.count, each.timeLimit, each.type,
                         each.comment, each.state, each.countLeft, each.balance, each.toUserId, each.toUserName);
        });
    }
    void OnQueryHongbaoGrabList(const std::string &id, const std::vector<CGrabInfo> &list) override
    {
        note(words("grabs", id), list,
             [](const CGrabInfo &each) { return words(each.userId, each.userName, each.amount, each.best); });
    }
    void OnQuerySelfGrabList(const std::vector<CUserGrabInfo> &list) override
    {
        note("own", list, [](const CUserGrabInfo &each) {
            return words(each.hongbaoId, each.amount, each.senderId, each.senderName, each.best);
        });
    }
    void OnQueryTipTotalAmount(int result, std::uint32_t total) override { note(words("tips", result, total)); }
    void OnQueryTipTopList(int result, const std::vector<TipEntry> &list) override
    {
        note(words("top", result), list,
             [](const TipEntry &each) { return words(each.userId, each.userName, each.total); });
    }

private:
    template <class... Rest>
    static std::string words(const auto &first, const Rest &...rest)
    {
        std::ostringstream line;
        line << first;
        ((line << ' ' << rest), ...);
        return line.str();
    }

    void note(std::string line, const auto &list, auto describe)
    {
        for (const auto &each : list)
            line += " [" + describe(each) + ']';
        note(line);
    }

    void note(const std::string &line)
    {
        lines.push_back(line);
        noted();
    }
};
