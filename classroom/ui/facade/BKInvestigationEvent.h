/*
 * Forwards vote events with the whole vote converted by tell, so a listener gets the full record
 * each time and need not have kept an earlier one. The user behind a vote event is left out, while
 * OnCardSubmit does pass its user on. Card events with lists are reshaped before they are told.
 */
#pragma once

#include "classroom/ui/facade/BKEvent.h"

/// Tells of votes and answer cards.
class BKInvestigationEvent final : public IVoteEvent, BKEvent<BKBroadcastInvestigationDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    using Vote = const CVoteGroup &;

    void OnVoteJoinConfirm(bool isReady) override { tell(&Delegate::didReceiveInvestigationModuleInitResult, isReady); }
    void OnVoteAdd(Vote vote, UserId) override { tell(&Delegate::didAddNewInvestigation, vote); }
    void OnVoteDelete(Vote vote, UserId) override { tell(&Delegate::didRemoveInvestigation, vote); }
    void OnVotePublish(Vote vote, UserId) override { tell(&Delegate::didPublishInvestigation, vote); }
    void OnVotePublishResult(Vote vote, UserId) override { tell(&Delegate::didPublishInvestigationResult, vote); }
    void OnVoteSubmit(Vote vote, UserId) override { tell(&Delegate::didSubmitInvestigation, vote); }
    void OnVoteDeadline(Vote vote, UserId) override { tell(&Delegate::didTerminateInvestigation, vote); }
    void OnVoteThirdUrl(Text url, UserId) override { tell(&Delegate::didPostInvestigationURL, url); }

    // The last number has no place in the signal and is ignored.
    void OnCardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t) override;
    void OnCardPublishResult(CardType type, std::uint32_t submissions,
                             const std::vector<CardItemResult> &results) override;
    void OnCardSubmit(UserId user, const std::vector<std::uint32_t> &itemIds) override;
    void OnCardEnd() override { tell(&Delegate::broadcastManager_didOnCardEnd); }
};
