#pragma once

#include <QObject>

/// What the own microphone and speaker do. The speaker opens by itself when the module is ready.
class BKBroadcastAudioDelegate : public QObject
{
    Q_OBJECT

signals:
    void didReceiveAudioModuleInitResult(bool ready);

    void isMicrophoneAvailable(bool available);
    void broadcastManagerDidActivateMicrophone();
    void broadcastManagerDidInactivateMicrophone();
    void didSetMicrophoneVolume(qint64 volume);
    void microphoneAudioWaveValue(qint64 level);

    void isSpeakerAvailable(bool available);
    void broadcastManagerDidActivateSpeaker();
    void broadcastManagerDidInactivateSpeaker();
    void didSetSpeakerVolume(qint64 volume);
    void speakerAudioWaveValue(qint64 level);
    void speakerAudioWaveValueOfUser(qint64 level, qint64 userID);
};
