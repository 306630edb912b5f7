#pragma once

#include <QString>

/// A prepared film or sound that is played into the room.
struct BKLodItem {
    qint32 type = 0;
    QString lodID, lodName;
    qint32 playtimes = 0;
    quint32 totalTime = 0;
    quint32 currentime = 0;
};
