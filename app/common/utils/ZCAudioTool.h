#pragma once

#include "app/common/utils/SoundPlayer.h"

#include <map>

/// Plays short effects and longer music, which are WAV files among the resources, and the sounds that a phone has of
/// its own. What was played once is kept, so that it starts at once the next time. A missing sound is silent.
class ZCAudioTool
{
public:
    static ZCAudioTool &sharedZCAudioTool();

    /// These two choose what play() plays. A machine cannot shake, so it hums.
    static ZCAudioTool &initSystemSoundWithName(const QString &name);
    static ZCAudioTool &initSystemShake() { return initSystemSoundWithName("Shake"); }
    void play();

    void playSoundWithSoundName(const QString &name, const QString &subdirectory = {});

    /// Of a subdirectory only the music that was started last is kept.
    void playAudioWithAudioName(const QString &name, const QString &subdirectory = {});
    void pauseWithAudioName(const QString &name, const QString &subdirectory = {});
    void stopWithAudioName(const QString &name, const QString &subdirectory = {});

    /// Forgets every effect and all music, and stops them.
    void receiveMemoryWarning();

    QString resources = ":/sounds";

private:
    using Key = std::pair<QString, QString>; // subdirectory and name
    using Players = std::map<Key, SoundPlayer>;

    ZCAudioTool() = default;
    SoundPlayer *load(Players &players, const Key &key) const;

    Players soundIds;
    Players musics;
    std::map<QString, SoundPlayer> systemSounds;
    SoundPlayer *sound = nullptr;
};
