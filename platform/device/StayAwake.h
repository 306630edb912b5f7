#pragma once

#include <QObject>

#include <memory>

class QDBusPendingCall;

/// Keeps the desktop from blanking its screen for as long as it lives, where the desktop offers that.
class StayAwake : public QObject
{
    Q_OBJECT

public:
    explicit StayAwake(QObject *parent = nullptr);
    ~StayAwake() override;

signals:
    /// The machine goes to sleep or the session is locked all the same. Another window in front is no interruption.
    void interrupted();
    /// The student is back: awake and unlocked.
    void resumed();

private slots:
    void sleepChanged(bool begins) { follow(isAsleep, begins); }
    void lockChanged(bool begins) { follow(isLocked, begins); }

private:
    void follow(bool &reason, bool now);

    bool isAsleep = false, isLocked = false;
    std::unique_ptr<QDBusPendingCall> inhibition;
};
