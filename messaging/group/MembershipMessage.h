#pragma once

#include "messaging/base/CPError.h"
#include "messaging/xmpp/XMPPElement.h"

/// A message about who belongs to a group: from its room, or from another user. Whether it counts, MembershipGate says.
struct MembershipMessage {
    enum Kind {
        // From the room, whose address tells the group.
        Invitation,
        ChatroomInvitation,
        InvitationDecline,
        Removal,
        Destruction,
        // From the user.
        Application,
        Rejection,
        Acceptance,
        Kick,
    };

    /// Nothing for any other message, and for one that claims to be from a room or from a user and is not.
    static std::optional<MembershipMessage> read(const XMPPElement &message, const QString &account);

    /// The owner's answers to an application.
    static XMPPElement acceptance(const XMPPJID &me, const QString &groupId, const QString &groupname,
                                  const QString &applicant);
    static XMPPElement rejection(const XMPPJID &me, const QString &groupId, const QString &groupname,
                                 const QString &applicant, const QString &reason);

    Kind kind;
    QString groupId;
    /// Who invites or declines, or else who has sent it. Of one that came back, whom it was for.
    QString username = {};
    QString groupname = {};
    QString reason = {};
    /// It is one of the account's own that has come back.
    CPOutcome error = {};
    /// It came while the account was away, so later ones may have overtaken it.
    bool hasWaited = false;
};
