#pragma once

#include "classroom/ui/facade/records/BKLodItem.h"

#include <QObject>

/// What is played into the room, and what could be.
class BKBroadcastLodDelegate : public QObject
{
    Q_OBJECT

signals:
    void OnLodJoinConfirm(bool ready);
    void OnLodFailed(const QString &what);
    void OnLodStart(const BKLodItem &item);
    void OnLodSkip(const BKLodItem &item);
    void OnLodPause(const BKLodItem &item);
    void OnLodStop(const BKLodItem &item);
    void OnLodPlaying(const BKLodItem &item);
    void OnLodResourceAdd(const BKLodItem &item);
    void OnLodResourceRemove(const QString &lodID);
};
