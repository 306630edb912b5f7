#pragma once

#include <QDeadlineTimer>
#include <QObject>

#include <chrono>
#include <thread>

/// Keeps the folders of a home to one client at a time. On this machine the kernel knows which client lives, and that
/// is all there is to do. A home on a network disk may be in use elsewhere, too: there each client leaves a file whose
/// time goes on for as long as it lives.
class HomeLock : public QObject
{
    Q_OBJECT

public:
    /// How long no sign of life may come from a client that lives.
    explicit HomeLock(const QString &folder, std::chrono::milliseconds longestSilence = std::chrono::seconds(9));
    ~HomeLock() override;

    /// Ends in taken() or refused(): at once, or after waiting() for a sign of life or for a client's end.
    void take();

    /// This client is about to end, and the next one may wait for that.
    void letNextWait();

signals:
    void waiting();
    void taken();
    void refused();

    /// A client on another machine has taken the folders, as this one gave no sign of life: its machine slept, for
    /// example.
    void lost();

private:
    void waitForEnd();
    void keep();
    void giveSigns(const std::stop_token &end);

    QString folder, file;
    int lock;                                         // the kernel's
    QDeadlineTimer patience{QDeadlineTimer::Forever}; // with a client's end
    QByteArray holder;                                // who has the folders, as the file says
    std::chrono::milliseconds longestSilence;
    std::jthread signs; // of life
};
