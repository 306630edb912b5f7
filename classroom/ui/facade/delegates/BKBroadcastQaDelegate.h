#pragma once

#include "classroom/ui/facade/records/BKQuestion.h"

#include <QObject>

/// The room's questions and their answers.
class BKBroadcastQaDelegate : public QObject
{
    Q_OBJECT

signals:
    void didReceiveQaModuleInitResult(bool ready);
    void didSetQaEnabled(bool enabled, bool autoDispatch, bool autoPublish);
    void question(const BKQuestion &question, BKQaStatus updatesOnStatus);
};
