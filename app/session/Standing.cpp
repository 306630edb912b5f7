#include "app/session/Standing.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/SchoolPrompt.h"
#include "app/session/Student.h"
#include "platform/base/DeviceFacts.h"

namespace {

using Verdict = Standing::Verdict;

Verdict judge(const QString &token, const Reply &reply, bool isRenewal)
{
    // A late answer says nothing about who has signed in or out meanwhile.
    if (settings().text(keys::token) != token || reply.failure == Reply::Failure::Cancelled)
        return Verdict::Outdated;
    if (isConfirmed(reply))
        return Verdict::Holds;
    // A renewal may be refused for any reason. In the middle of something nobody is sent away for another one.
    const bool isOver = isRenewal ? !reply["err_no"].isNull() : reply.err_no() == Reply::notSignedIn;
    return isOver ? Verdict::Ended : Verdict::Unreached;
}

}

void Standing::ask(const Answer &answered)
{
    const QString token = settings().text(keys::token);
    if (isRenewed)
        return api().askWhetherSignedIn(
            {&api(), [=](const Reply &reply) { answered(judge(token, reply, false), reply); }});
    waiting << answered;
    if (waiting.size() == 1)
        renew();
}

void Standing::renew()
{
    const QString token = settings().text(keys::token);
    const auto replied = [=, this](const Reply &reply) {
        const Verdict verdict = judge(token, reply, true);
        if (verdict == Verdict::Holds && !student::keepProfile(reply.results().toMap()))
            qWarning("The service has renewed the sign-in without a token");
        SchoolPrompt::closeWhenKnown();
        isRenewed |= verdict == Verdict::Holds;
        for (const Answer &each : std::exchange(waiting, {}))
            each(verdict, reply);
    };
    api().reLoginWithToken(token, device::modelName(), {&api(), replied});
}
