#pragma once

#include "classroom/ui/facade/records/BKInvestigation.h"

#include <QMap>
#include <QObject>

/// The room's votes and answer cards.
class BKBroadcastInvestigationDelegate : public QObject
{
    Q_OBJECT

signals:
    void didReceiveInvestigationModuleInitResult(bool ready);

    void didAddNewInvestigation(const BKInvestigation &vote);
    void didRemoveInvestigation(const BKInvestigation &vote);
    void didPublishInvestigation(const BKInvestigation &vote);
    void didPublishInvestigationResult(const BKInvestigation &vote);
    void didSubmitInvestigation(const BKInvestigation &vote);
    void didTerminateInvestigation(const BKInvestigation &vote);
    void didPostInvestigationURL(const QString &url);

    /// The texts of the items, by their ids as decimal text.
    void didOnCardPublish(const QMap<QString, QString> &items, BKCardType type);
    void didOnCardResultPublish(const QList<BKCardAnswerInfo> &results, BKCardType type, quint32 totalSubmitted);
    void didOnCardSubmit(const QList<qint32> &chosenItems, qint64 userId);
    void broadcastManager_didOnCardEnd();
};
