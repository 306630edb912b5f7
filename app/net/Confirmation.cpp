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

Completion waitingForYes(const QString &hint, QObject *owner, std::function<void(const Reply &)> confirmed)
{
    return waiting(hint, owner, [=](const Reply &reply) {
        if (isConfirmed(reply))
            confirmed(reply);
        else
            hints::showError(reply.failureText());
    });
}
