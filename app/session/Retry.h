#pragma once

#include <QTimer>

#include <functional>

/// Does again what failed for want of a server: as soon as a network comes, and after a short pause, because nothing
/// tells when a hotel's sign-in page has been passed.
class Retry : public QObject
{
public:
    explicit Retry(std::function<void()> attempt, QObject *parent = nullptr);

    void later();
    /// After an answer, or when nobody waits for one any more.
    void stop();

private:
    QTimer pause{this};
};
