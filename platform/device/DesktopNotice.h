#pragma once

#include <QObject>

#include <memory>

class QDBusPendingCallWatcher;

/// A notification of the desktop, which stands until the student has dealt with it or this ends.
class DesktopNotice : public QObject
{
    Q_OBJECT

public:
    /// What is urgent is seen over a program that fills the screen, too.
    DesktopNotice(const QString &text, bool isUrgent);
    ~DesktopNotice() override;

signals:
    void tapped();
    /// This desktop shows none, or has not answered in time. It may still show this one later, or refuse it again.
    void refused();

private slots:
    void actionInvoked(uint notice, const QString &action);

private:
    void answered();
    void giveUp();

    std::unique_ptr<QDBusPendingCallWatcher> asked;
    uint id = 0;
};
