#pragma once

#include <QString>

/// A red packet. Amounts and times are in the units of its service.
struct BKHongbaoInfo {
    QString hongbaoID;
    qint64 userID = 0;
    QString userName;
    quint32 moneySum = 0;
    quint32 count = 0;
    qint64 timeLimit = 0;
    quint32 type = 0;
    qint64 createTime = 0;
    QString comment;
    qint32 state = 0;
    qint32 leftCount = 0;
    quint32 leftMoney = 0;
    qint64 toUser = 0; // of a packet for one user
    QString toUserName;
};

/// A share of one packet, and who took it.
struct BKGrabInfo {
    qint64 llUserID = 0;
    QString username;
    qint64 grabTime = 0;
    quint32 money = 0;
    bool bBest = false;
};

/// A share that the own user took, and whose packet it was.
struct BKUserGrabInfo {
    QString hongbaoID;
    qint64 grabTime = 0;
    quint32 money = 0;
    qint64 userID = 0;
    QString userName;
    bool bBest = false;
};
