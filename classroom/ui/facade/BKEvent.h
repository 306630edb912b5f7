#pragma once

#include "classroom/ui/facade/BKBroadcastManager.h"
#include "classroom/ui/facade/BKConverter.h"

/// What the sinks share: each turns the events of one of the engine's interfaces into signals of one delegate.
template <class ItsDelegate>
class BKEvent
{
public:
    explicit BKEvent(BKBroadcastManager &manager) : manager(manager) {}

protected:
    using Delegate = ItsDelegate;
    using Text = const std::string &;

    /// Texts and the records that have but one counterpart are converted on the way.
    template <class... Parameters, class... Values>
    void tell(void (Delegate::*signal)(Parameters...), const Values &...values) const
    {
        manager.tell(signal, converted(values)...);
    }
    [[nodiscard]] Delegate *delegate() const { return manager.delegate<Delegate>(); }

    BKBroadcastManager &manager;
    QObject lesson; // what is posted to it ends with the lesson

private:
    static const auto &converted(const auto &value) { return value; }
    static QString converted(Text text) { return BKConverter::textOf(text); }
    static BKBroadcastStatus converted(STATE state) { return BKConverter::convertFromSTATE(state); }
    static BKUserInfo converted(const UserInfo &user) { return BKConverter::convertFromUserInfo(user); }
    static BKQuestion converted(const CQaQuestion &question) { return BKConverter::convertFromQuestion(question); }
    static BKInvestigation converted(const CVoteGroup &vote) { return BKConverter::convertFromVoteGroup(vote); }
    static BKLodItem converted(const LiveodItem &item) { return BKConverter::convertFromLodItem(item); }
    static BKHongbaoInfo converted(const CHongbaoInfo &packet) { return BKConverter::convertFromCHongbaoInfo(packet); }
    static BKGrabInfo converted(const CGrabInfo &grab) { return BKConverter::convertFromCGrabInfo(grab); }
    static BKUserGrabInfo converted(const CUserGrabInfo &grab) { return BKConverter::convertFromCUserGrabInfo(grab); }

    template <class Record>
    static auto converted(const std::vector<Record> &records)
    {
        return BKConverter::convertAll(records, [](const Record &record) { return converted(record); });
    }
};
