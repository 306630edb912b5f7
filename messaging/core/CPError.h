/*
 * Describes failures in two steps: a constant kind with a code and a text key, and the error made
 * from it, which carries the code and the finished wording. A kind turns into an error by itself
 * wherever a CPError is expected. DiskFull, for example, becomes errorCode 1500 with the text
 * found under "error.DiskFull".
 */
#pragma once

#include <QString>

/// What can go wrong in the engine: a code, and the key of its wording in resources/texts/messaging.json.
/// Several wordings may share a code.
struct CPErrorKind {
    // Not unique, so a kind cannot be found again from its code.
    int code;
    // A plain pointer rather than a QString, which lets the kinds be constants at compile time. It
    // must point to text that lasts as long as the program, as a literal does.
    const char *key;
};

/// A failure that the engine reports. Callers react to the code; people read the description.
/// Codes that are not in the list below come from the platform or from the service and pass through unchanged.
struct CPError {
    // Code 0 and an empty description. No kind in the list uses 0.
    CPError() = default;
    CPError(qint64 code, const QString &description) : errorCode(code), description(description) {}
    // Deliberately usable as an implicit conversion: a function that returns CPError can simply
    // return errors::NotLogin. Marking it explicit would break such callers.
    CPError(const CPErrorKind &kind);

    // Wider than the code of a kind, so that foreign codes fit without being cut.
    qint64 errorCode = 0;
    QString description;
};

namespace errors {

// Being inline, each constant is one object for the whole program, however many sources include
// the header. Code that reacts to a number reacts to all its kinds: 1500 covers a full disk as
// well as a damaged database, 1009 all the TooManyOperations kinds, and 1040 ranges from a failed
// database upgrade to a failed send. Sharing goes the other way too: RequestFailed and
// RequestRefused have codes 1040 and 1042 but the same wording, and CPErrorNotFound serves both
// 404 and 1008. Changing a text key may therefore affect two kinds.
inline constexpr CPErrorKind
    Unauthorized{401, "error.Unauthorized"},
    NotFound{404, "CPErrorNotFound"},
    NotFoundUser{404, "CPErrorNotFound_User"},
    ServerMaxCountExceeded{500, "CPErrorServerMaxCountExceeded"},
    ConfigInvalidAppKey{1000, "CPErrorConfigInvalidAppKey"},
    NotLogin{1002, "CPErrorNotLogin"},
    ServerNotLogin{1002, "CPErrorServerNotLogin"},
    ServerNotReachable{1003, "CPErrorServerNotReachable"},
    ServerTimeout{1004, "CPErrorServerTimeout"},
    AuthenticationFailure{1005, "CPErrorAuthenticationFailure"},
    APNSRegistrationFailureToken{1006, "CPErrorAPNSRegistrationFailure_Token"},
    APNSRegistrationFailureInvalid{1006, "CPErrorAPNSRegistrationFailure_Invalid"},
    DuplicatedAccount{1007, "CPErrorDuplicatedAccount"},
    InsufficientPrivilege{1008, "CPErrorInsufficientPrivilege"},
    MessageReceiverNotFound{1008, "CPErrorNotFound"},
    TooManyOperationsCancelled{1009, "CPErrorTooManyOperations_Cancelled"},
    TooManyOperationsLoggedIn{1009, "CPErrorTooManyOperations_LoggedIn"},
    TooManyOperationsLoggingIn{1009, "CPErrorTooManyOperations_LoggingIn"},
    TooManyOperationsLoggingOff{1009, "CPErrorTooManyOperations_LoggingOff"},
    TooManyOperationsBackup{1009, "CPErrorTooManyOperations_Backup"},
    TooManyOperationsRestore{1009, "CPErrorTooManyOperations_Restore"},
    TooManyOperationsCalling{1009, "CPErrorTooManyOperations_Calling"},
    TooManyOperationsIncoming{1009, "CPErrorTooManyOperations_Incoming"},
    AttachmentNotFound{1010, "CPErrorAttachmentNotFound"},
    LogUploadFailure{1011, "CPErrorLogUploadFailure"},
    AttachmentDownloadFailure{1012, "CPErrorAttachmentDownloadFailure"},
    IllegalURI{1013, "CPErrorIllegalURI"},
    MessageInvalidNULL{1014, "CPErrorMessageInvalidNULL"},
    MessageContainSensitiveWords{1015, "CPErrorMessageContainSensitiveWords"},
    MessageFailedBeLimited{1016, "CPErrorMessageFailedBeLimited"},
    MessageFailedInBlacklist{1017, "CPErrorMessageFailedInBlacklist"},
    GroupInvalidIDNULL{1018, "CPErrorGroupInvalidIDNULL"},
    GroupJoined{1019, "CPErrorGroupJoined"},
    GroupJoinNeedRequired{1020, "CPErrorGroupJoinNeedRequired"},
    GroupInvalidRequired{1022, "CPErrorGroupInvalidRequired"},
    GroupAddOccupantFailure{1024, "CPErrorGroupAddOccupantFailure"},
    InvalidUsername{1025, "CPErrorInvalidUsername"},
    InvalidUsernameNULL{1026, "CPErrorInvalidUsernameNULL"},
    InvalidUsernameChinese{1027, "CPErrorInvalidUsernameChinese"},
    InvalidPasswordNULL{1028, "CPErrorInvalidPasswordNULL"},
    InvalidPasswordChinese{1029, "CPErrorInvalidPasswordChinese"},
    ApnsInvalidOption{1030, "CPErrorApnsInvalidOption"},
    HasFetchedBuddyList{1031, "CPErrorHasFetchedBuddyList"},
    BlockBuddyFailure{1032, "CPErrorBlockBuddyFailure"},
    UnblockBuddyFailure{1033, "CPErrorUnblockBuddyFailure"},
    CallRemoteOffline{1034, "CPErrorCallRemoteOffline"},
    CallInvalidId{1035, "CPErrorCallInvalidId"},
    CallConnectFailure{1036, "CPErrorCallConnectFailure"},
    Existed{1037, "CPErrorExisted"},
    InitFailure{1038, "CPErrorInitFailure"},
    NetworkNotConnected{1039, "CPErrorNetworkNotConnected"},
    UpgradeDatabaseFailed{1040, "error.UpgradeDatabaseFailed"},
    FailureCompression{1040, "CPErrorFailure_Compression"},
    FailureDecompression{1040, "CPErrorFailure_Decompression"},
    FailureUseIp{1040, "CPErrorFailure_UseIp"},
    FailureServerId{1040, "CPErrorFailure_ServerId"},
    FailureRegistration{1040, "CPErrorFailure_Registration"},
    MessageSendFailed{1040, "error.MessageSendFailed"},
    RequestFailed{1040, "CPErrorRequestRefused"},
    FeatureNotImplemented{1041, "CPErrorFeatureNotImplemented"},
    RequestRefused{1042, "CPErrorRequestRefused"},
    ChatroomInvalidIDNULL{1043, "CPErrorChatroomInvalidIDNULL"},
    ChatroomNotJoined{1045, "CPErrorChatroomNotJoined"},
    OpenDatabaseFailed{1500, "error.OpenDatabaseFailed"},
    DatabaseDamaged{1500, "error.DatabaseDamaged"},
    DatabasePartlyDamaged{1500, "error.DatabasePartlyDamaged"},
    DatabaseFromNewerVersion{1500, "error.DatabaseFromNewerVersion"},
    DatabaseNotWritable{1500, "error.DatabaseNotWritable"},
    DiskFull{1500, "error.DiskFull"};

}
