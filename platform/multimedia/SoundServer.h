#pragma once

#include <QByteArrayList>
#include <QObject>

#include <atomic>

/// Keeps Qt connected to the sound server, PulseAudio or PipeWire. Qt tries to reach one that has gone only once more,
/// three seconds later, and one that was never there not at all. So that try waits here until the server answers.
///
/// It lives on the thread that first asks for sound devices, as Qt's connections do.
class SoundServer : public QObject
{
public:
    /// What the server has to hear and to speak with, by Qt's ids, and first what the desktop prefers; nothing when it
    /// does not answer in time.
    static QByteArrayList devices(int seconds = 2);

    /// Before that, Qt must not be asked for sound devices.
    static bool hasBeenReached();

private:
    SoundServer();
    bool eventFilter(QObject *, QEvent *event) override;

    std::atomic<bool> isReached = false;
};
