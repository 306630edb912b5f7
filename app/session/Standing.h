#pragma once

#include "app/net/Reply.h"

/// Whether the service still knows the student's sign-in. It tells, and does nothing about it.
class Standing
{
public:
    enum class Verdict {
        Holds,
        Unreached, // there is no answer, or it says nothing of this
        Ended,
        Outdated, // the student has left or signed in anew meanwhile
    };
    using Answer = std::function<void(Verdict, const Reply &)>;

    /// Renews the sign-in that an earlier run has stored, and keeps what the service tells then. That may void the last
    /// token at once, for all that is on its way: so it is done once, and who asks meanwhile waits for the same answer.
    void ask(const Answer &answered);

    /// What the student has just signed in with needs no renewal.
    void setRenewed(bool renewed) { isRenewed = renewed; }

private:
    void renew();

    bool isRenewed = false;
    QList<Answer> waiting; // for the renewal
};
