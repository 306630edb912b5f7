#include "app/net/Confirmation.h"

#include "platform/ui/screens/Hints.h"

Completion waiting(const QString &hint, QObject *owner, std::function<void(const Reply &)> answered)
{
    hints::showProgress(hint, owner);
    return {owner, [=](const Reply &reply) {
                hints::endProgress(owner);
                answered(reply);
            }};
}

void tellRefusal(const Reply &reply, const QString &words)
{
    if (!offersLogin(reply))
        hints::showError(words.isEmpty() || !reply.isSuccess() ? reply.failureText() : words);
}

Completion waitingForYes(const QString &hint, QObject *owner, std::function<void(const Reply &)> confirmed)
{
    return waiting(hint, owner, [=](const Reply &reply) {
        if (isConfirmed(reply))
            confirmed(reply);
        else
            tellRefusal(reply);
    });
}
