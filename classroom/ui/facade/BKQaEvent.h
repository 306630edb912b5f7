/*
 * Forwards question events, converting each question with its answers, and drops those whose
 * status lies outside a fixed range.
 */
#pragma once

#include "classroom/ui/facade/BKEvent.h"

/// Tells of the room's questions.
class BKQaEvent final : public IQaEvent, BKEvent<BKBroadcastQaDelegate>
{
public:
    using BKEvent::BKEvent;

private:
    void OnQaJoinConfirm(bool isReady) override { tell(&Delegate::didReceiveQaModuleInitResult, isReady); }
    void OnQaSetting(bool autoDispatch, bool autoPublish, bool isEnabled) override
    {
        // isEnabled moves from last to first; all three are bool, so a wrong order would compile.
        tell(&Delegate::didSetQaEnabled, isEnabled, autoDispatch, autoPublish);
    }
    void OnQaQuestion(const CQaQuestion &question, QaStatus status) override
    {
        // The bounds keep the cast within numbers that both enums have to share.
        if (status >= QA_QUESTION_ADDED && status <= QA_REPLYING_BY_TEXT)
            tell(&Delegate::question, question, BKQaStatus(status));
    }
};
