/*
 * Asks the service for the student's friends as soon as an object is built, and files the answer
 * in one hash under the user names. Both show methods only read that hash, so they can be called
 * at any time, but what they drew before the answer stays as it was until the screen calls them
 * again. The signal loaded tells it when to do so.
 */
#include "app/contacts/people/KnownFriends.h"

#include "app/common/views/BaseTableViewCell.h"
#include "app/common/views/CPRemarkImageView.h"
#include "app/net/XGAsyncRequestManager.h"

namespace {

constexpr char plainHead[] = "chatListCellHead.png";

}

KnownFriends::KnownFriends(QObject *parent) : QObject(parent)
{
    const auto answered = [this](const Reply &reply) {
        // The whole record is assigned, so if a user_code comes twice the later record replaces
        // the earlier one.
        for (const MyBuddy &buddy : MyBuddy::listFrom(reply.response["results"]["detail"]))
            friends[buddy.user_code] = buddy;
        const QVariantMap own = reply.results("own").toMap();
        // This has to follow the loop, which would otherwise overwrite the picture. The index
        // operator adds a record if the student is not among the friends, and if there is one,
        // only its picture changes.
        friends[own["user_code"].toString()].picture = own["head_pic"].toString();
        // Emitted last, so that a slot which calls show or nameOf at once already finds the
        // friends and the student's own picture.
        emit loaded();
    };
    api().getStu_FriendAndClassCompleteBlock({this, answered});
}

void KnownFriends::show(const QString &username, BaseTableViewCell &cell) const
{
    // On the const hash, value gives a default record for an unknown name and adds nothing, so a
    // stranger's picture is simply the empty one.
    cell.fill(username, plainHead, friends.value(username).picture);
    cell.setDetail(nameOf(username));
}

void KnownFriends::show(const QString &username, CPRemarkImageView &head) const
{
    head.setRemark(username);
    head.setImage(plainHead, friends.value(username).picture);
}
