/*
 * Pairs codes with wording keys at compile time and turns them into errors that carry a finished
 * description. A constant from the errors namespace converts implicitly to CPError and so to
 * CPOutcome, which lets an operation return it directly, while std::nullopt stands for success.
 * Because several constants share a code, a comparison of codes may match more than the one kind
 * that was meant.
 */
#pragma once

#include <QString>

#include <optional>

/// What can go wrong in the engine: a code, and the key of its wording in resources/texts/messaging.json.
/// Several wordings may share a code.
struct CPErrorKind {
    // Not unique, so it cannot serve as the key of a table of kinds.
    int code;
    // A bare pointer, so that the kinds can be constexpr. The characters must outlive the kind, as
    // string literals do.
    const char *key;
};

/// A failure that the engine reports. Callers react to the code; people read the description.
/// Codes that are not in the list below come from the platform or from the service and pass through unchanged.
struct CPError {
    // Gives code 0 and no description. Inside a CPOutcome even this counts as a failure, because
    // only the presence of an error is asked for, not its code.
    CPError() = default;
    // Takes the description as it is, without looking up a text.
    CPError(qint64 code, const QString &description) : errorCode(code), description(description) {}
    // Not explicit on purpose of use: CPSemaphoreWaitInfo::error() returns errors::ServerTimeout
    // where an optional CPError is expected. The wording is looked up at this moment and kept as a
    // plain string, so the key is no longer known afterwards.
    CPError(const CPErrorKind &kind);

    // Wider than the int of a kind, so that a code passed through from elsewhere is not cut to 32
    // bits.
    qint64 errorCode = 0;
    QString description;
};

/// How an operation ended: no error means that it worked.
using CPOutcome = std::optional<CPError>;

namespace errors {

// Keys begin with "error." or with "CPError" and may differ from the constant's name, so they have
// to be written out and must match the entry in the texts exactly.
inline constexpr CPErrorKind Unauthorized{401, "error.Unauthorized"};
inline constexpr CPErrorKind NotFound{404, "CPErrorNotFound"};
// A caller that tests for 404 catches this and NotFound alike; only the description tells them
// apart.
inline constexpr CPErrorKind NotFoundUser{404, "CPErrorNotFound_User"};
inline constexpr CPErrorKind ServerMaxCountExceeded{500, "CPErrorServerMaxCountExceeded"};
inline constexpr CPErrorKind ConfigInvalidAppKey{1000, "CPErrorConfigInvalidAppKey"};
inline constexpr CPErrorKind NotLogin{1002, "CPErrorNotLogin"};
// Shares 1002 with NotLogin, so a reaction to that code covers both.
inline constexpr CPErrorKind ServerNotLogin{1002, "CPErrorServerNotLogin"};
inline constexpr CPErrorKind ServerNotReachable{1003, "CPErrorServerNotReachable"};
// What CPSemaphoreWaitInfo::error() gives for a wait that ran out of time, and also for one that
// never began for lack of a key or of time.
inline constexpr CPErrorKind ServerTimeout{1004, "CPErrorServerTimeout"};
inline constexpr CPErrorKind AuthenticationFailure{1005, "CPErrorAuthenticationFailure"};
inline constexpr CPErrorKind APNSRegistrationFailureToken{1006, "CPErrorAPNSRegistrationFailure_Token"};
// Both failures of the registration have 1006; the suffix of the key only chooses the wording.
inline constexpr CPErrorKind APNSRegistrationFailureInvalid{1006, "CPErrorAPNSRegistrationFailure_Invalid"};
inline constexpr CPErrorKind DuplicatedAccount{1007, "CPErrorDuplicatedAccount"};
inline constexpr CPErrorKind InsufficientPrivilege{1008, "CPErrorInsufficientPrivilege"};
// Has the code of InsufficientPrivilege and the key of NotFound, so neither the code nor the
// wording alone identifies it.
inline constexpr CPErrorKind MessageReceiverNotFound{1008, "CPErrorNotFound"};
// The first of eight kinds with 1009. A cancelled wait of CPSemaphoreTracker ends with this one,
// so the code alone does not prove that another operation is under way.
inline constexpr CPErrorKind TooManyOperationsCancelled{1009, "CPErrorTooManyOperations_Cancelled"};
inline constexpr CPErrorKind TooManyOperationsLoggedIn{1009, "CPErrorTooManyOperations_LoggedIn"};
inline constexpr CPErrorKind TooManyOperationsLoggingIn{1009, "CPErrorTooManyOperations_LoggingIn"};
inline constexpr CPErrorKind TooManyOperationsLoggingOff{1009, "CPErrorTooManyOperations_LoggingOff"};
inline constexpr CPErrorKind TooManyOperationsBackup{1009, "CPErrorTooManyOperations_Backup"};
inline constexpr CPErrorKind TooManyOperationsRestore{1009, "CPErrorTooManyOperations_Restore"};
inline constexpr CPErrorKind TooManyOperationsCalling{1009, "CPErrorTooManyOperations_Calling"};
inline constexpr CPErrorKind TooManyOperationsIncoming{1009, "CPErrorTooManyOperations_Incoming"};
inline constexpr CPErrorKind AttachmentNotFound{1010, "CPErrorAttachmentNotFound"};
inline constexpr CPErrorKind LogUploadFailure{1011, "CPErrorLogUploadFailure"};
inline constexpr CPErrorKind AttachmentDownloadFailure{1012, "CPErrorAttachmentDownloadFailure"};
inline constexpr CPErrorKind IllegalURI{1013, "CPErrorIllegalURI"};
inline constexpr CPErrorKind MessageInvalidNULL{1014, "CPErrorMessageInvalidNULL"};
inline constexpr CPErrorKind MessageContainSensitiveWords{1015, "CPErrorMessageContainSensitiveWords"};
inline constexpr CPErrorKind MessageFailedBeLimited{1016, "CPErrorMessageFailedBeLimited"};
inline constexpr CPErrorKind MessageFailedInBlacklist{1017, "CPErrorMessageFailedInBlacklist"};
inline constexpr CPErrorKind GroupInvalidIDNULL{1018, "CPErrorGroupInvalidIDNULL"};
inline constexpr CPErrorKind GroupJoined{1019, "CPErrorGroupJoined"};
inline constexpr CPErrorKind GroupJoinNeedRequired{1020, "CPErrorGroupJoinNeedRequired"};
// Codes are written out, not counted up: 1021 is left out before this one and 1023 after it. A new
// kind therefore shifts no other, and callers that compare numbers keep working.
inline constexpr CPErrorKind GroupInvalidRequired{1022, "CPErrorGroupInvalidRequired"};
inline constexpr CPErrorKind GroupAddOccupantFailure{1024, "CPErrorGroupAddOccupantFailure"};
inline constexpr CPErrorKind InvalidUsername{1025, "CPErrorInvalidUsername"};
// Unlike the kinds that share a code, the three for user names have 1025, 1026 and 1027, so here
// the code is enough to tell them apart.
inline constexpr CPErrorKind InvalidUsernameNULL{1026, "CPErrorInvalidUsernameNULL"};
inline constexpr CPErrorKind InvalidUsernameChinese{1027, "CPErrorInvalidUsernameChinese"};
inline constexpr CPErrorKind InvalidPasswordNULL{1028, "CPErrorInvalidPasswordNULL"};
inline constexpr CPErrorKind InvalidPasswordChinese{1029, "CPErrorInvalidPasswordChinese"};
inline constexpr CPErrorKind ApnsInvalidOption{1030, "CPErrorApnsInvalidOption"};
inline constexpr CPErrorKind HasFetchedBuddyList{1031, "CPErrorHasFetchedBuddyList"};
inline constexpr CPErrorKind BlockBuddyFailure{1032, "CPErrorBlockBuddyFailure"};
inline constexpr CPErrorKind UnblockBuddyFailure{1033, "CPErrorUnblockBuddyFailure"};
inline constexpr CPErrorKind CallRemoteOffline{1034, "CPErrorCallRemoteOffline"};
inline constexpr CPErrorKind CallInvalidId{1035, "CPErrorCallInvalidId"};
inline constexpr CPErrorKind CallConnectFailure{1036, "CPErrorCallConnectFailure"};
inline constexpr CPErrorKind Existed{1037, "CPErrorExisted"};
inline constexpr CPErrorKind InitFailure{1038, "CPErrorInitFailure"};
inline constexpr CPErrorKind NetworkNotConnected{1039, "CPErrorNetworkNotConnected"};
// The first of ten kinds with 1040, up to RequestFailed. They have little in common, so whoever
// needs the cause has to keep the description.
inline constexpr CPErrorKind UpgradeDatabaseFailed{1040, "error.UpgradeDatabaseFailed"};
inline constexpr CPErrorKind FailureCompression{1040, "CPErrorFailure_Compression"};
inline constexpr CPErrorKind FailureDecompression{1040, "CPErrorFailure_Decompression"};
inline constexpr CPErrorKind FailureUseIp{1040, "CPErrorFailure_UseIp"};
inline constexpr CPErrorKind FailureServerId{1040, "CPErrorFailure_ServerId"};
inline constexpr CPErrorKind FailureRegistration{1040, "CPErrorFailure_Registration"};
inline constexpr CPErrorKind UnregisterDevice{1040, "error.UnregisterDevice"};
inline constexpr CPErrorKind UpdateApnsFailed{1040, "error.UpdateApnsFailed"};
inline constexpr CPErrorKind MessageSendFailed{1040, "error.MessageSendFailed"};
// Reads the same to people as RequestRefused, whose key it uses, but callers see 1040 here and
// 1042 there.
inline constexpr CPErrorKind RequestFailed{1040, "CPErrorRequestRefused"};
inline constexpr CPErrorKind FeatureNotImplemented{1041, "CPErrorFeatureNotImplemented"};
inline constexpr CPErrorKind RequestRefused{1042, "CPErrorRequestRefused"};
inline constexpr CPErrorKind ChatroomInvalidIDNULL{1043, "CPErrorChatroomInvalidIDNULL"};
inline constexpr CPErrorKind ChatroomNotJoined{1045, "CPErrorChatroomNotJoined"};
// The six kinds from here on share 1500 and concern the database or the disk. A failed upgrade is
// not among them: UpgradeDatabaseFailed has 1040.
inline constexpr CPErrorKind OpenDatabaseFailed{1500, "error.OpenDatabaseFailed"};
inline constexpr CPErrorKind DatabaseDamaged{1500, "error.DatabaseDamaged"};
inline constexpr CPErrorKind DatabasePartlyDamaged{1500, "error.DatabasePartlyDamaged"};
inline constexpr CPErrorKind DatabaseFromNewerVersion{1500, "error.DatabaseFromNewerVersion"};
inline constexpr CPErrorKind DatabaseNotWritable{1500, "error.DatabaseNotWritable"};
inline constexpr CPErrorKind DiskFull{1500, "error.DiskFull"};

}
