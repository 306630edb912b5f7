#pragma once

#include <QFile>

#include <chrono>
#include <thread>

/// Keeps the folders of a home to one client at a time, also where several machines share them. Of a client on this
/// machine the kernel knows whether it lives; one elsewhere shows it, by a lock whose time goes on.
class HomeLock : public QObject
{
    Q_OBJECT

public:
    /// How long no sign of life may come from a client that lives.
    explicit HomeLock(const QString &folder, std::chrono::milliseconds longestSilence = std::chrono::seconds(9));
    ~HomeLock() override;

    /// Ends in taken() or refused(): at once, or after waiting() for a sign of life.
    void take();

signals:
    void waiting();
    void taken();
    void refused();

    /// Another client has taken the folders, as this one gave no sign of life: its machine slept, for example.
    void lost();

private:
    bool lock();
    QDateTime lastSign() const;
    void keep(bool isFree);
    void giveSigns(const std::stop_token &end);
    void write(const QByteArray &holder);

    QFile file;
    QByteArray holder; // who has the folders, as it stands in the lock
    std::chrono::milliseconds longestSilence;
    std::jthread signs; // of life
};
