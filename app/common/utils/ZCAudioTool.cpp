/*
 * Plays sounds from three sets of kept players: synthesised tones, short effects and music.
 * Effects and music are read from WAV resources on first use and found again by subdirectory and
 * name. A system tone takes two steps: choosing one sets a pointer in the shared instance, and
 * play() starts what was chosen last.
 */
#include "app/common/utils/ZCAudioTool.h"

#include <numbers>

namespace {

// A tone that dies away.
struct SystemSound {
    const char *name;
    int hertz;
    int milliseconds;
};
constexpr SystemSound systemSoundTable[] = {{"Tock", 1200, 25}, {"Shake", 110, 400}, {"Message", 1320, 220}};

device::Loop synthesised(const SystemSound &sound)
{
    constexpr int rate = 16000, level = 6000;
    device::Loop tone{rate, {}};
    const int frames = rate * sound.milliseconds / 1000;
    for (int frame = 0; frame < frames; ++frame) {
        const double wave = std::sin(2 * std::numbers::pi * sound.hertz * frame / rate);
        // The last factor falls evenly from 1 towards 0. "Tock" has 16000 * 25 / 1000 = 400
        // frames, so at frame 200 the peak is 3000 instead of 6000.
        tone.samples.push_back(std::int16_t(level * wave * (frames - frame) / frames));
    }
    return tone;
}

}

ZCAudioTool &ZCAudioTool::sharedZCAudioTool()
{
    static ZCAudioTool tool;
    return tool;
}

ZCAudioTool &ZCAudioTool::initSystemSoundWithName(const QString &name)
{
    ZCAudioTool &tool = sharedZCAudioTool();
    // An unknown name leaves this null, so that play() stays silent instead of repeating the
    // earlier choice.
    tool.sound = nullptr;
    // The map does not move its elements, so the pointer stays good when other tones are added.
    for (const SystemSound &known : systemSoundTable)
        if (name == known.name)
            tool.sound = &tool.systemSounds.try_emplace(name, synthesised(known)).first->second;
    return tool;
}

void ZCAudioTool::play()
{
    if (sound)
        sound->playFromStart();
}

SoundPlayer *ZCAudioTool::load(Players &players, const Key &key) const
{
    if (const auto kept = players.find(key); kept != players.end())
        return &kept->second;
    device::Loop wave = device::readWave(resources + '/' + key.first + '/' + key.second);
    // Nothing is kept for a wave without samples or rate; the next call tries to read it again.
    if (wave.samples.empty() || wave.rate <= 0)
        return nullptr;
    return &players.try_emplace(key, std::move(wave)).first->second;
}

void ZCAudioTool::playSoundWithSoundName(const QString &name, const QString &subdirectory)
{
    if (SoundPlayer *effect = load(soundIds, {subdirectory, name}))
        effect->playFromStart();
}

void ZCAudioTool::playAudioWithAudioName(const QString &name, const QString &subdirectory)
{
    SoundPlayer *music = load(musics, {subdirectory, name});
    if (!music)
        return;
    // Comparing addresses spares the player just loaded. Music without a subdirectory is not
    // cleared out here.
    if (!subdirectory.isEmpty())
        std::erase_if(musics,
                      [&](const auto &kept) { return kept.first.first == subdirectory && &kept.second != music; });
    music->play();
}

void ZCAudioTool::pauseWithAudioName(const QString &name, const QString &subdirectory)
{
    if (const auto music = musics.find({subdirectory, name}); music != musics.end())
        music->second.pause();
}

void ZCAudioTool::stopWithAudioName(const QString &name, const QString &subdirectory)
{
    // Unlike a pause this drops the player, so a later start reads the file again.
    musics.erase({subdirectory, name});
}

// The system tones stay, since the chosen one is still pointed at.
void ZCAudioTool::receiveMemoryWarning()
{
    soundIds.clear();
    musics.clear();
}
