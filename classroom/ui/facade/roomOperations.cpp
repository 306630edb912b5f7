#include "classroom/ui/facade/BKConverter.h"
#include "classroom/ui/facade/Call.h"

using Manager = BKBroadcastManager;
using namespace BKConverter;

// The room

bool Manager::setStatus(BKBroadcastStatus status)
{
    return logged().forward(&IRoutine::RoomPublish, convertFromBKBroadcastStatus(status));
}

bool Manager::setRecordingStatus(BKBroadcastStatus status)
{
    return logged().forward(&IRoutine::RoomRecord, convertFromBKBroadcastStatus(status));
}

quint32 Manager::broadcastRunningTime() { return quiet().forward(&IRoutine::RoomGetRunningTime); }

bool Manager::setBroadcastInfo(Text key, qint64 value) { return logged().forward(&IRoutine::RoomSetData, key, value); }

bool Manager::pushUserQuantity2Web(bool push) { return quiet().forward(&IRoutine::RoomPushUserQuantity2Web, push); }

bool Manager::publishRoomNotifyBroadcastMsg(Text notice)
{
    return logged().forward(&IRoutine::RoomPublishNotifyMsg, notice, false);
}

bool Manager::checkinCountDownFrom(qint32 seconds) { return logged().forward(&IRoutine::RoomRollcall, seconds); }

bool Manager::checkin() { return logged().forward(&IRoutine::RoomRollcallAck); }

bool Manager::handUp(Text extraData) { return logged().forward(&IRoutine::RoomHandup, extraData); }

bool Manager::handDown() { return logged().forward(&IRoutine::RoomHanddown, false); }

QList<BKIDCInfo> Manager::getIDCArray()
{
    if (!mRoutine)
        return {};
    return convertAll(mRoutine->RoomGetIDCList(), [current = currentIDC()](const IdcEntry &entry) {
        return BKIDCInfo{textOf(entry.id), textOf(entry.name), textOf(entry.id) == current};
    });
}

QString Manager::currentIDC() { return mRoutine ? textOf(mRoutine->RoomGetCurrentIDC()) : QString(); }

void Manager::setCurrentIDC(Text id)
{
    if (mRoutine && !id.isNull())
        quiet().forward(&IRoutine::RoomSetCurrentIDC, id);
}

// Its users

std::optional<BKUserInfo> Manager::queryUserInfoByID(qint64 userID)
{
    const UserInfo *const user = quiet().forward(&IRoutine::UserQueryById, userID);
    return user ? std::optional(convertFromUserInfo(*user)) : std::nullopt;
}

std::optional<BKUserInfo> Manager::queryMyUserInfo()
{
    const UserInfo own = quiet().forward(&IRoutine::UserQueryMyInfo);
    return own.userId ? std::optional(convertFromUserInfo(own)) : std::nullopt;
}

bool Manager::grantHost(qint64 userID) { return logged().forward(&IRoutine::RoomGrantHost, userID); }

bool Manager::grantPresentor(qint64 userID) { return logged().forward(&IRoutine::RoomGrantPresentor, userID); }

bool Manager::roomGrantPresentor(qint64 userID)
{
    return logged(QString("userId: %1 ").arg(userID)).forward(&IRoutine::RoomGrantPresentor, userID);
}

bool Manager::activateUserMicrophone(qint64 userID) { return logged().forward(&IRoutine::RoomActivateUserMic, userID); }

bool Manager::inactivateUserMicrophone(qint64 userID)
{
    return logged().forward(&IRoutine::RoomInactivateUserMic, userID);
}

bool Manager::activateUserCamera(qint64 userID) { return logged().forward(&IRoutine::RoomActivateUserCamera, userID); }

bool Manager::inactivateUserCamera(qint64 userID)
{
    return logged().forward(&IRoutine::RoomInactivateUserCamera, userID);
}

bool Manager::ejectUser(qint64 userID) { return logged().forward(&IRoutine::RoomEjectUser, userID, false); }

// The engine's flag closes the microphone.
bool Manager::inviteWebUser(qint64 userID, bool toActivateMicrophone)
{
    return logged().forward(&IRoutine::RoomInviteUserMic, userID, !toActivateMicrophone);
}

bool Manager::setUser(qint64 userID, bool chatEnabled)
{
    return logged(QString("userID: %1  enabled:%2").arg(userID).arg(chatEnabled))
        .forward(&IRoutine::ChatEnableUser, userID, chatEnabled);
}

// Red packets

QString Manager::createHongbaoRandom(quint32 total, quint32 count, quint32 timeLimit, bool fixed, Text comment)
{
    return textOf(quiet().forward(&IRoutine::HongbaoCreateRandom, total, count, timeLimit, fixed, comment));
}

QString Manager::createHongbaoForSomeBody(quint32 amount, quint32 timeLimit, qint64 receiveUserID, Text receiveUserName,
                                          Text comment)
{
    return textOf(
        quiet().forward(&IRoutine::HongbaoCreateForUser, amount, timeLimit, receiveUserID, receiveUserName, comment));
}

bool Manager::grabHongbao(Text id) { return quiet().forward(&IRoutine::HongbaoGrab, id); }

bool Manager::queryHongbaoGrabList(Text id) { return quiet().forward(&IRoutine::HongbaoQueryGrabList, id); }

bool Manager::queryHonbaoList() { return quiet().forward(&IRoutine::HongbaoQueryList); }

bool Manager::queryMyHongbaoGrabList() { return quiet().forward(&IRoutine::HongbaoQueryMyGrabList); }

bool Manager::queryHonbaoBalance() { return quiet().forward(&IRoutine::HongbaoQueryBalance); }
