#include "app/session/Standing.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Student.h"
#include "platform/base/DeviceFacts.h"

namespace {

using Verdict = Standing::Verdict;

Verdict judge(bool isStart, const QString &token, const Reply &reply)
{
    // A late answer says nothing about who has signed in or out meanwhile.
    if (settings().text(keys::token) != token || reply.failure == Reply::Failure::Cancelled)
        return Verdict::Outdated;
    if (isConfirmed(reply))
        return Verdict::Holds;
    // In the middle of something nobody is sent away for any other reason.
    if (reply["err_no"].isNull() || (!isStart && reply.err_no() != Standing::notSignedIn))
        return Verdict::Unreached;
    return Verdict::Ended;
}

}

void Standing::ask(bool isStart, const Answer &answered)
{
    const QString token = settings().text(keys::token);
    if (isRenewed)
        return api().askWhetherSignedIn(
            {&api(), [=](const Reply &reply) { answered(judge(isStart, token, reply), reply); }});
    waiting << answered;
    if (waiting.size() == 1)
        renew(isStart);
}

void Standing::renew(bool isStart)
{
    const QString token = settings().text(keys::token);
    const auto replied = [=, this](const Reply &reply) {
        const Verdict verdict = judge(isStart, token, reply);
        if (verdict == Verdict::Holds && !student::keepProfile(reply.results().toMap()))
            qWarning("The service has renewed the sign-in without a token");
        isRenewed |= verdict == Verdict::Holds;
        for (const Answer &each : std::exchange(waiting, {}))
            each(verdict, reply);
    };
    api().reLoginWithToken(token, device::modelName(), {&api(), replied});
}
