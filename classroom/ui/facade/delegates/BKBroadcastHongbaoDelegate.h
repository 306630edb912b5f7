#pragma once

#include "classroom/ui/facade/records/BKHongbaoInfo.h"

#include <QObject>

/// The answers to the operations on red packets, in which the result 0 is success, and what others do with theirs.
class BKBroadcastHongbaoDelegate : public QObject
{
    Q_OBJECT

signals:
    void onHongbaoCreate(qint64 result, const QString &id);
    void onHongbaoGrabHongbao(qint64 result, const QString &id, quint32 money);
    void onHongbaoQueryHongbaoList(const QList<BKHongbaoInfo> &packets);
    void onHongbaoQueryHongbaoGrabList(const QList<BKGrabInfo> &grabs, const QString &id);
    void onHongbaoQuerySelfGrabList(const QList<BKUserGrabInfo> &grabs);
    void onHongbaoQueryBalance(quint32 balance, bool ok);

    /// The notice has no amounts, counts, times or state.
    void onHongbaoComingNotify(const BKHongbaoInfo &packet);
    void onHongbaoGrabbedNotify(const QString &id, const BKGrabInfo &grab, qint32 type);
};
