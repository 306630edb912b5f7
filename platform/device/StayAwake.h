#pragma once

#include <QObject>

#include <memory>

class QDBusPendingCall;

/// Keeps the desktop from blanking its screen for as long as it lives, where the desktop offers that. The student may
/// lock it all the same, of which Presence tells.
class StayAwake : public QObject
{
    Q_OBJECT

public:
    explicit StayAwake(QObject *parent = nullptr);
    ~StayAwake() override;

private:
    std::unique_ptr<QDBusPendingCall> inhibition;
};
