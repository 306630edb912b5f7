#include "app/net/Question.h"
#include "app/net/XGAsyncRequestManager.h"

#include <QJsonObject>
#include <QScopedValueRollback>
#include <QTimer>

void XGAsyncRequestManager::change(const QString &path, const QVariantMap &own, const Question &question,
                                   const Completion &done)
{
    postQuietly(path, own, {done.owner, [=, this](const Reply &reply) {
                                // What is refused now may have been done before, unknown to anybody.
                                const bool isRefused = reply.err_no() != 0 && reply.err_no() != Reply::notSignedIn;
                                // A service that is out of order is so for a moment, or for longer than anybody waits.
                                const bool isDown = reply.failure == Reply::Failure::BadResponse
                                    || reply.failure == Reply::Failure::CannotDecode;
                                if (reply.isLost || (isRefused && (question.isState || unsettled.contains(path))))
                                    settle(path, question, reply, done, QDeadlineTimer(timeout / (isDown ? 15 : 4)));
                                else
                                    tell(reply, done);
                            }});
}

void XGAsyncRequestManager::change(const QString &path, const QVariantMap &own, const Completion &done)
{
    change(path, own, {path, own}, done);
}

void XGAsyncRequestManager::settle(const QString &path, const Question &question, const Reply &first,
                                   const Completion &done, QDeadlineTimer patience)
{
    const auto answered = [=, this](const Reply &reply) {
        if (!reply.isSuccess() && !patience.hasExpired()) {
            QTimer::singleShot(timeout / 30, done.owner.data(),
                               [=, this] { settle(path, question, first, done, patience); });
            return;
        }
        if (!question.isYes)
            return tell(reply.isSuccess() ? reply : Reply(Reply::Failure::Unsettled), done);
        const bool isMade = question.isYes(reply);
        // A login that has ended, perhaps with this very change, tells nothing of any other one.
        const bool isAnswered = isMade || (reply.isSuccess() && reply.err_no() != Reply::notSignedIn);
        // A slow service may make it only now.
        if (!isAnswered || (first.isLost && !isMade))
            unsettled.insert(path);
        else
            unsettled.remove(path);
        if (!isAnswered)
            tell(Reply(Reply::Failure::Unsettled), done);
        else if (isMade)
            tell(Reply(QJsonObject{{"err_no", 0}, {"err_msg", "success"}}), done);
        else
            tell(first, done);
    };
    // Who waits has waited long already, and cannot leave: a service that is silent is asked once.
    const QScopedValueRollback shorter(timeout, timeout / 3);
    if (question.isGet)
        get(question.path, question.own, {done.owner, answered});
    else
        postQuietly(question.path, question.own, {done.owner, answered});
}
