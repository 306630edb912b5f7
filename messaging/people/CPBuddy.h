#pragma once

#include <QString>
#include <QVariantMap>

/// Who receives whose presence.
enum class CPBuddyFollowState { None, To, From, Both };

/// A contact of the signed-in account.
struct CPBuddy {
    QString username;
    CPBuddyFollowState followState = CPBuddyFollowState::None;
    /// The account's own request to the contact is still unanswered.
    bool isPendingApproval = false;

    /// Only these are shown as contacts.
    bool isValid() const { return followState >= CPBuddyFollowState::From; }
    bool operator==(const CPBuddy &other) const { return username == other.username; }
};

/// An account that a program answers for.
struct CPRobot {
    static CPRobot robotWithDictionary(const QVariantMap &fields)
    {
        return {fields["username"].toString(), fields["name"].toString(), fields["activated"].toLongLong() != 0};
    }

    QString username;
    QString nickname;
    bool activated = false;
};
