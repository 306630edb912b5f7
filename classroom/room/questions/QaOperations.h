/*
 * Passes the question and answer calls straight to the ModuleQa that module() yields and returns
 * its result, keeping no state and making no checks, so rules such as readiness belong in the
 * module.
 */
#pragma once

#include "classroom/room/questions/ModuleQa.h"

/// Questions and answers in IRoutine.
class QaOperations : ModuleOperations<ModuleQa>
{
public:
    bool QaAddQuestion(Text content) { return module().AddQuestion(content); }
    bool QaAddAnswer(Text question, Text answer) { return module().AddAnswer(question, answer); }
    bool QaPublish(Text question, bool publish) { return module().Publish(question, publish); }
    bool QaPush2Panelist(Text question) { return module().Push2Panelist(question); }
    bool QaAssign2Panelist(Text question, UserId user) { return module().Assign2Panelist(question, user); }
    bool QaSetReplyByVoice(Text question, bool isWanted) { return module().SetReplyByVoice(question, isWanted); }
    bool QaNowReplyingByVoice(Text question, bool isNow) { return module().NowReplyingByVoice(question, isNow); }
    // `time` becomes the `duration` of the text reply there.
    bool QaNowReplyingByText(Text question, std::uint32_t time) { return module().NowReplyingByText(question, time); }
    bool QaSetState(bool push, bool publish, bool isEnabled) { return module().SetState(push, publish, isEnabled); }

protected:
    // Protected and not virtual, so outside code cannot delete an object through this base.
    ~QaOperations() = default;
};
