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

private slots:
    void heard(bool begins);

private:
    std::unique_ptr<QDBusPendingCall> inhibition;
};
