/*
 * Copies the engine's records field by field into the application's and passes their texts through
 * textOf, so unreadable bytes become a null string instead of garbled text. Nested records are
 * converted along with their owner, as convertAll does for a question's answers. Codes, states and
 * roles follow rules of their own, with a fallback for values that fit none. Nothing is kept
 * between calls.
 */
#include "classroom/ui/facade/BKConverter.h"

#include <QStringDecoder>

namespace BKConverter {

QString textOf(std::string_view bytes)
{
    // Stateless makes a character cut short at the end count as an error, rather than wait for
    // more bytes.
    QStringDecoder decode(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    // The decoding takes place in this conversion to QString, so hasError has to be asked after
    // it.
    const QString text = decode(QByteArrayView(bytes));
    return decode.hasError() ? QString() : text;
}

// Codes 0 to 8 pass unchanged and others become 1, so 9 and -1 both give 1.
int convertFromJoinResult(int result) { return result >= 0 && result <= 8 ? result : 1; }

BKBroadcastStatus convertFromSTATE(STATE state)
{
    if (!IsRunning(state))
        return BKBroadcastStatus::Stopped;
    return state == STATE_STARTED ? BKBroadcastStatus::Running : BKBroadcastStatus::Paused;
}

STATE convertFromBKBroadcastStatus(BKBroadcastStatus status)
{
    // The cast needs equal numbers for these states in both enums; a status outside the span gives
    // STATE_NONE.
    return status >= BKBroadcastStatus::Running && status <= BKBroadcastStatus::Paused ? STATE(status) : STATE_NONE;
}

qint64 convertFromRoleType(std::int32_t roles)
{
    // roles is a set of bits, and the first match in this order wins: organizer with presenter
    // gives ROLE_ORGANIZER. A set with none of the five falls through to ROLE_ATTENDEE.
    for (const UserRole role : {ROLE_ORGANIZER, ROLE_PRESENTER, ROLE_PANELIST, ROLE_ATTENDEE, ROLE_WEB})
        if (roles & role)
            return role;
    return ROLE_ATTENDEE;
}

BKUserInfo convertFromUserInfo(const UserInfo &user)
{
    const auto is = [&](UserStatus bit) { return bool(user.status & bit); };
    // role holds just one of the user's roles, so the last three fields ask HasRole for each role
    // by itself.
    return {.userID = user.userId,
            .userName = textOf(user.name),
            .role = convertFromRoleType(user.role),
            .status = user.status,
            .userType = user.userType,
            .hasMicrophone = is(STATUS_MIC_AVAILABLE),
            .hasCamera = is(STATUS_CAMERA_AVAILABLE),
            .isMicrophoneOpen = is(STATUS_MIC_OPEN),
            .isMicrophoneMute = is(STATUS_MIC_MUTED),
            .isCameraOpen = is(STATUS_CAMERA_OPEN),
            .isVideoActivated = is(STATUS_VIDEO_ACTIVE),
            .isHandup = is(STATUS_HAND_UP),
            .isChatForbidden = is(STATUS_CHAT_FORBIDDEN),
            .isOrganizer = user.HasRole(ROLE_ORGANIZER),
            .isPresentor = user.HasRole(ROLE_PRESENTER),
            .isAttendee = user.HasRole(ROLE_ATTENDEE)};
}

BKQuestion convertFromQuestion(const CQaQuestion &question)
{
    const auto answerOf = [](const CQaAnswer &answer) {
        return BKAnswer{textOf(answer.id), answer.ownerId, textOf(answer.ownerName), answer.time,
                        textOf(answer.content)};
    };
    // The three voice fields are separate tests on the bits of m_bTaggedAudio, not one state with
    // three values.
    return {.questionID = textOf(question.id),
            .questionContent = textOf(question.content),
            .ownerID = question.ownerId,
            .ownerName = textOf(question.ownerName),
            .questionTime = question.time,
            .answers = convertAll(question.answers, answerOf),
            .isPublished = question.isPublished,
            .isAssignedToPanelist = question.isAssignedToPanelist,
            .isNowReplyingByVoice = bool(question.m_bTaggedAudio & QA_VOICE_REPLYING),
            .isRepliedByVoice = bool(question.m_bTaggedAudio & QA_VOICE_REPLIED),
            .IsReplyByVoice = bool(question.m_bTaggedAudio & QA_VOICE_WANTED)};
}

BKLodItem convertFromLodItem(const LiveodItem &item)
{
    return {item.type, textOf(item.id), textOf(item.name), item.playTimes, item.totalTime, item.currentTime};
}

BKHongbaoInfo convertFromCHongbaoInfo(const CHongbaoInfo &packet)
{
    return {.hongbaoID = textOf(packet.id),
            .userID = packet.userId,
            .userName = textOf(packet.userName),
            .moneySum = packet.sum,
            .count = packet.count,
            .timeLimit = packet.timeLimit,
            .type = quint32(packet.type),
            .createTime = packet.createTime,
            .comment = textOf(packet.comment),
            .state = packet.state,
            .leftCount = packet.countLeft,
            .leftMoney = packet.balance,
            .toUser = packet.toUserId,
            .toUserName = textOf(packet.toUserName)};
}

BKGrabInfo convertFromCGrabInfo(const CGrabInfo &grab)
{
    return {grab.userId, textOf(grab.userName), grab.time, grab.amount, grab.best};
}

BKUserGrabInfo convertFromCUserGrabInfo(const CUserGrabInfo &grab)
{
    return {textOf(grab.hongbaoId), grab.time, grab.amount, grab.senderId, textOf(grab.senderName), grab.best};
}

}
