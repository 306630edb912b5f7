/*
 * Turns a voice file into sound in the background, then plays it back in its own thread; the
 * player is built once samples are there, and without them unreadable() is the answer.
 */
#include "app/chat/voice/CPAudioPlayerUtil.h"

#include "app/chat/voice/CPVoiceConverter.h"
#include "platform/base/Background.h"

namespace {

device::Loop soundOf(const QString &path)
{
    const QString twin = CPVoiceConverter::twin(path, "wav");
    device::Loop sound = device::readWave(twin);
    // A twin from an earlier play spares the decoding; one without samples is made anew.
    if (sound.samples.empty() && CPVoiceConverter::amrToWav(path, twin) > 0)
        return device::readWave(twin);
    return sound;
}

}

CPAudioPlayerUtil::CPAudioPlayerUtil(const QString &path)
{
    inBackground([path] { return soundOf(path); }, this,
                 [this](const device::Loop &sound) {
                     if (sound.samples.empty())
                         return emit unreadable();
                     player.emplace(sound);
                     connect(&*player, &SoundPlayer::ended, this, &CPAudioPlayerUtil::ended);
                     player->play();
                 });
}
