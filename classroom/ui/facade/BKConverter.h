/*
 * Declares functions that turn a record of one side into a new record of the other. BKEvent
 * reaches many of them through its converted overloads, so that a sink can pass the engine's
 * record straight to tell. The sinks call others themselves, such as convertFromJoinResult and
 * convertFromPage.
 */
#pragma once

#include "classroom/room/base/RoomEvent.h"
#include "classroom/room/documents/DocEvent.h"
#include "classroom/room/playback/LodEvent.h"
#include "classroom/room/questions/QaEvent.h"
#include "classroom/room/votes/VoteEvent.h"
#include "classroom/ui/documents/BKDocument.h"
#include "classroom/ui/facade/records/BKHongbaoInfo.h"
#include "classroom/ui/facade/records/BKInvestigation.h"
#include "classroom/ui/facade/records/BKLodItem.h"
#include "classroom/ui/facade/records/BKQuestion.h"
#include "classroom/ui/facade/records/BKUserInfo.h"
#include "classroom/ui/facade/records/roomRecords.h"

#include <QList>

/// Between the engine's records and the application's.
namespace BKConverter {

/// Null for bytes that are not UTF-8.
QString textOf(std::string_view bytes);

// List may be another container than QList, as long as it has push_back.
template <template <class...> class List = QList>
auto convertAll(const auto &records, auto convert)
{
    // The element type is read from convert's result without running it, so empty records are not
    // dereferenced and give an empty list.
    List<decltype(convert(*records.begin()))> converted;
    for (const auto &record : records)
        converted.push_back(convert(record));
    return converted;
}

int convertFromJoinResult(int result);
// Bare casts, here and in the next function: both enums have to number their values alike, and an
// unknown number passes through.
inline BKLeaveReason convertFromLeaveReason(LeaveReason reason) { return BKLeaveReason(reason); }
inline BKUserUpdate convertFromUserUpdateFlag(UserUpdate flag) { return BKUserUpdate(flag); }
BKBroadcastStatus convertFromSTATE(STATE state);
STATE convertFromBKBroadcastStatus(BKBroadcastStatus status);
qint64 convertFromRoleType(std::int32_t roles);
BKUserInfo convertFromUserInfo(const UserInfo &user);

/// Documents and pages come without their annotations.
BKDocumentPtr convertFromRtDoc(const RtDocument &record);
BKDocPagePtr convertFromPage(const RtPage &record);
BKAnnoPtr convertFromAnno(const RtAnno &record);
/// Red is the low byte.
QColor convertFromColor(std::uint32_t color);

// Votes and answers are converted both ways, as the application sends them too.
BKInvestigation convertFromVoteGroup(const CVoteGroup &vote);
CVoteGroup convertFromInvestigation(const BKInvestigation &vote);
BKInvestigationMyAnswer convertFromVoteResultItem(const CVoteResultItem &item);
CVoteResultItem convertFromInvestigationMyAnswer(const BKInvestigationMyAnswer &answer);

BKQuestion convertFromQuestion(const CQaQuestion &question);
BKLodItem convertFromLodItem(const LiveodItem &item);

BKHongbaoInfo convertFromCHongbaoInfo(const CHongbaoInfo &packet);
BKGrabInfo convertFromCGrabInfo(const CGrabInfo &grab);
BKUserGrabInfo convertFromCUserGrabInfo(const CUserGrabInfo &grab);

}
