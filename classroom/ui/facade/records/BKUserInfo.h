#pragma once

#include <QString>

/// Somebody in the room.
struct BKUserInfo {
    enum Role { Organizer = 1, Presentor = 2, Panelist = 4, Attendee = 8, Web = 16 };

    qint64 userID = 0;
    QString userName = {};
    qint64 role = 0; // the highest of his roles
    quint32 status = 0;
    qint64 userType = 0;
    bool hasMicrophone = false;
    bool hasCamera = false;
    bool isMicrophoneOpen = false;
    bool isMicrophoneMute = false;
    bool isCameraOpen = false;
    bool isVideoActivated = false;
    bool isHandup = false;
    bool isChatForbidden = false;
    bool isOrganizer = false;
    bool isPresentor = false;
    bool isAttendee = false;
};
