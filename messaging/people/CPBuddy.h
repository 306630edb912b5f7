#pragma once

#include <QString>

/// Who receives whose presence.
enum class CPBuddyFollowState { None, To, From, Both };

/// A contact of the signed-in account.
struct CPBuddy {
    QString username;
    CPBuddyFollowState followState = CPBuddyFollowState::None;
    /// The account's own request to the contact is still unanswered.
    bool isPendingApproval = false;

    bool operator==(const CPBuddy &other) const { return username == other.username; }
};

/// An account that a program answers for.
struct CPRobot {
    QString username;
    QString nickname;
    bool activated = false;
};
