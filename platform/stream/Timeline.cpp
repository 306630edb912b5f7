#include "platform/stream/Timeline.h"

namespace stream {
namespace {

constexpr qint64 samplesPerMs = playRate / 1000 * playChannels;
constexpr qint64 soundAhead = 1000;  // decoded before it is due: a large picture keeps the decoder busy
constexpr qint64 soundSlack = 25;    // times in a stream are rounded: less than this is neither a gap nor an overlap
constexpr qint64 tooLate = 500;      // the clock goes back for sound that is less late
constexpr qint64 partAhead = 12'000; // a part of most playlists: some have all its pictures before all its sound

// For a stream whose times stand still.
constexpr qsizetype mostBytes = 32 << 20;
constexpr std::size_t mostPackets = 4096;
constexpr qint64 mostSamples = 2000 * samplesPerMs;

}

void Timeline::add(Packet packet, bool isPushed, qint64 now)
{
    qint64 &newestOfKind = packet.isSound ? newestSound : newestPicture;
    newestOfKind = std::max(newestOfKind, packet.time);
    codedBytes += packet.size;
    comesInParts = !isPushed;
    auto &coded = packet.isSound ? codedSound : codedPictures;
    coded.push_back(std::move(packet));
    if (isPushed && newest() - position(now) > limit)
        setClock(newest() - buffer, now);
}

bool Timeline::isFull(bool isPushed, qint64 now) const
{
    return codedBytes > mostBytes || codedPictures.size() + codedSound.size() > mostPackets
        || (!isPushed && newest() - position(now) > partAhead + limit);
}

void Timeline::restartAt(qint64 time)
{
    codedPictures.clear();
    codedSound.clear();
    pictures.clear();
    sound.clear();
    codedBytes = playsOnAt = 0;
    newestPicture = newestSound = clockTime = time;
    isRunning = isExhausted = false;
    isGathering = wantsStill = true;
    stillSince.reset();
    blankSince.reset();
}

// A processor that is too slow for a film goes on at the newest picture that needs none before it.
void Timeline::catchUp(qint64 now)
{
    if (codedPictures.empty() || codedPictures.front().time > position(now) - tooLate)
        return;
    const auto isDueKey = [due = position(now)](const Packet &packet) { return packet.isKey && packet.time <= due; };
    const auto key = std::find_if(codedPictures.rbegin(), codedPictures.rend(), isDueKey);
    for (auto before = codedPictures.rend() - key; before > 1; --before) {
        codedBytes -= codedPictures.front().size;
        codedPictures.pop_front();
    }
}

std::optional<Packet> Timeline::nextToDecode(qint64 now)
{
    catchUp(now);
    const bool soundIsDue = !codedSound.empty() && codedSound.front().time < position(now) + soundAhead;
    if (!soundIsDue && (codedPictures.empty() || pictures.size() >= 2))
        return {};
    auto &queue = soundIsDue ? codedSound : codedPictures;
    Packet packet = std::move(queue.front());
    queue.pop_front();
    codedBytes -= packet.size;
    if (!packet.isSound) {
        decodedTime = packet.time;
        blankSince = blankSince.value_or(packet.time);
    }
    return packet;
}

void Timeline::addPicture(qint64 time, std::function<QImage()> make)
{
    // A picture that claims the far future would hold up all behind it.
    pictures.push_back({std::min(time, newest() + tooLate), std::move(make)});
    blankSince.reset();
}

bool Timeline::lacksPicture() const { return blankSince && decodedTime > *blankSince + tooLate; }

void Timeline::addSound(qint64 time, std::span<const std::int16_t> samples)
{
    const qint64 gap = time * samplesPerMs - (soundStart + std::ssize(sound));
    if (sound.empty() || gap < -tooLate * samplesPerMs || gap > mostSamples) {
        sound.clear();
        soundStart = time * samplesPerMs;
    } else if (std::abs(gap) > soundSlack * samplesPerMs) {
        sound.resize(std::size_t(std::max<qint64>(0, std::ssize(sound) + gap)));
        soundStart = time * samplesPerMs - std::ssize(sound);
    }
    sound.insert(sound.end(), samples.begin(), samples.end());
    dropSound(std::ssize(sound) - mostSamples);
}

void Timeline::advance(qint64 now)
{
    const qint64 time = std::min(position(now), newest());
    if (time == newest()) {
        // Parts of a playlist come at once, but not on time: played at once, each would end before the next is there.
        if (isRunning && comesInParts)
            playsOnAt = now + buffer;
        isGathering = true;
    } else if ((newest() - time >= buffer && now >= playsOnAt) || isExhausted) {
        isGathering = false;
    }
    if (!isRunning)
        dropSound(time * samplesPerMs - soundStart - (wantsStill ? 0 : tooLate * samplesPerMs));
    setClock(time, now);
    isRunning = !isGathering && !isPaused;
}

std::function<QImage()> Timeline::duePicture(qint64 now)
{
    const qint64 time = position(now);
    if (!stillSince)
        stillSince = now;
    while (pictures.size() > 1 && pictures[1].time <= time)
        pictures.pop_front();
    // Where all are late, some are shown all the same.
    const bool mayBeOvertaken = pictures.size() == 1 && !codedPictures.empty() && codedPictures.front().time <= time
        && now - *stillSince < tooLate;
    if (pictures.empty() || mayBeOvertaken || (pictures.front().time > time && !wantsStill))
        return {};
    wantsStill = false;
    stillSince = now;
    auto make = std::move(pictures.front().make);
    pictures.pop_front();
    return make;
}

qint64 Timeline::untilNextPicture(qint64 now) const
{
    return pictures.empty() || !isRunning ? limit : pictures.front().time - position(now);
}

void Timeline::fill(std::span<std::int16_t> piece, int speakerDelay, qint64 now)
{
    if (!isRunning)
        return;
    const qint64 heardAt = position(now) + speakerDelay;
    if (soundTime() < heardAt - tooLate)
        dropSound(heardAt * samplesPerMs - soundStart);
    if (sound.empty() || soundTime() > heardAt + 4 * soundSlack)
        return;
    setClock(soundTime() - speakerDelay, now);
    const qsizetype count = std::min(std::ssize(piece), std::ssize(sound));
    std::copy_n(sound.begin(), count, piece.begin());
    dropSound(count);
}

void Timeline::setClock(qint64 time, qint64 now)
{
    clockTime = time;
    clockSetAt = now;
}

qint64 Timeline::soundTime() const { return soundStart / samplesPerMs; }

void Timeline::dropSound(qsizetype samples)
{
    samples = std::clamp<qsizetype>(samples, 0, std::ssize(sound));
    sound.erase(sound.begin(), sound.begin() + samples);
    soundStart += samples;
}

}
