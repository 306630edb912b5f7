#pragma once

#include "platform/device/Loop.h"

/// Voice messages travel as AMR narrow-band files, and are recorded and played as WAV. A conversion blocks. It answers
/// the frames of 20 ms that it wrote; with 0 it has failed, and has left the target as it was.
struct CPVoiceConverter {
    static constexpr int rate = 8000;

    [[nodiscard]] static int wavToAmr(const QString &wavPath, const QString &amrSavePath);
    [[nodiscard]] static int amrToWav(const QString &amrPath, const QString &wavSavePath);

    /// The bytes of a WAV file with one channel at the rate.
    static QByteArray wavFile(const std::vector<std::int16_t> &samples);
    /// The file beside a voice file that holds it in the other form.
    static QString twin(const QString &path, const char *extension);
};
