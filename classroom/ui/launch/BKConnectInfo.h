#pragma once

#include <QString>

#include <optional>

/// Which room to enter, and as whom.
struct BKConnectInfo {
    enum ServiceType { Webcast, Training };
    enum JoinPermission { AnyRole, AttendeeOnly, OrganizerOnly };

    QString domain = {};    // the host of the classroom's web service, perhaps with a port
    QString webcastID = {}; // without it the room is looked up by its number
    QString roomNumber = {};
    ServiceType serviceType = Webcast;
    QString nickName = {};
    QString watchPassword = {};
    QString loginName = {};
    QString loginPassword = {};
    std::optional<qint64> customUserID = {};
    bool needsValidateCustomUserID = true; // then only an id above 1,000,000,000 is used
    bool nickCheckFlag = false;            // without a nickname, only tell what the room asks for
    JoinPermission joinPermission = AnyRole;
    bool oldVersion = false; // log in without the token
    QString thirdToken = {};
};

/// How an attempt to connect ends.
enum class BKConnectResult {
    Success = 0,
    NetworkError = 1,
    RoomNotFound = 2,
    WrongRoomNumber = 3,
    LoginFailed = 4,
    WrongWatchword = 5,
    WrongUser = 6,
    InitFailed = 7,
    UnknownError = 8,
    NeedsWatchword = 9,
    NeedsNickname = 10,
    NeedsLogin = 12,
    LiveEnabled = 13,
    ThirdTokenError = 15,
};
