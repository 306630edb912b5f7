#pragma once

#include <QTimer>

#include <functional>

/// Does again what failed for want of a server: as soon as a network comes, and after pauses that grow.
class Retry : public QObject
{
public:
    explicit Retry(std::function<void()> attempt, QObject *parent = nullptr);

    void later();
    /// After an answer, or when nobody waits for one any more.
    void stop();

private:
    static constexpr std::chrono::seconds shortest{10}, longest{300};

    QTimer pause{this};
    std::chrono::seconds next = shortest;
};
