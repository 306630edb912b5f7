#pragma once

#include "app/common/utils/SoundPlayer.h"

/// Plays one AMR file, from the WAV twin that it leaves beside it, for as long as it lives. One of the signals comes.
class CPAudioPlayerUtil : public QObject
{
    Q_OBJECT

public:
    explicit CPAudioPlayerUtil(const QString &path);

signals:
    void unreadable();
    /// With the speaker's trouble, if there was any.
    void ended(const QString &failure);

private:
    std::optional<SoundPlayer> player;
};
