#pragma once

#include "platform/device/Microphone.h"

#include <atomic>
#include <optional>

/// Keeps what the microphone hears, for as long as it lives.
class CPAudioRecorderUtil : public QObject
{
    Q_OBJECT

public:
    CPAudioRecorderUtil();

    /// The peak of the last moment, from 0 to 1.
    double meter() const { return peak / 32768.0; }
    /// Closes the microphone and hands over the sound.
    std::vector<std::int16_t> stop();

signals:
    void failed(const QString &reason);

private:
    void hear(std::span<const std::int16_t> piece);

    std::vector<std::int16_t> samples; // the microphone's while that is open
    std::atomic<int> peak = 0;
    std::optional<device::Microphone> microphone;
};
