/*
 * Converts between WAV and AMR files by way of samples in memory, 160 at a time, which are 20 ms
 * at the rate. Both directions write their target only after at least one frame has come out. The
 * WAV bytes are laid out by hand, and the samples follow a header of fixed size.
 */
#include "app/chat/voice/CPVoiceConverter.h"

#include "platform/base/Folders.h"

#include <QDataStream>
#include <QDir>
#include <QtEndian>

#include <opencore-amrnb/interf_dec.h>
#include <opencore-amrnb/interf_enc.h>

namespace {

constexpr char amrMagic[] = "#!AMR\n";
constexpr int frameSamples = 160, largestFrame = 32;
// An hour of sound. The limit keeps a small file of tiny frames from filling the memory.
constexpr std::size_t mostSamples = 3600 * CPVoiceConverter::rate; // a frame of one byte becomes 320

using Codec = std::unique_ptr<void, void (*)(void *)>;

// With its header byte, whose type is one of eight bit rates, comfort noise, or no data. 0 for any other.
int frameSize(char header)
{
    constexpr int sizes[16] = {13, 14, 16, 18, 20, 21, 27, largestFrame, 6, 0, 0, 0, 0, 0, 0, 1};
    // The type sits in four bits above the lowest three: 0x3c gives 7, and so 32 bytes. The mask
    // also makes a negative char a valid index.
    return sizes[header >> 3 & 0xf];
}

// Up to the first frame that is cut or is none.
std::vector<std::int16_t> decode(QIODevice &file)
{
    const Codec decoder(Decoder_Interface_init(), Decoder_Interface_exit);
    std::vector<std::int16_t> samples;
    char frame[largestFrame] = {};
    while (samples.size() < mostSamples && file.getChar(frame)) {
        // An unknown type gives -1 and ends the loop. A frame without data gives 0, reads nothing
        // more, and still adds 160 samples.
        const int speech = frameSize(frame[0]) - 1;
        if (speech < 0 || file.read(frame + 1, speech) != speech)
            break;
        // The room is made first, as the decoder writes straight into the last 160 samples.
        samples.resize(samples.size() + frameSamples);
        Decoder_Interface_Decode(decoder.get(), reinterpret_cast<unsigned char *>(frame),
                                 &*(samples.end() - frameSamples), 0);
    }
    return samples;
}

}

int CPVoiceConverter::wavToAmr(const QString &wavPath, const QString &amrSavePath)
{
    device::Loop sound = device::readWave(wavPath); // the encoder writes into what it is given
    // Samples that don't fill a frame are dropped: 8100 make 50 frames and leave 100 out. Sound at
    // another rate counts as no frames, and so fails.
    const int frames = sound.rate == rate ? int(sound.samples.size() / frameSamples) : 0;
    const Codec encoder(Encoder_Interface_init(0), Encoder_Interface_exit);
    QByteArray file = amrMagic;
    for (int index = 0; index < frames; ++index) {
        unsigned char frame[largestFrame];
        const int size = Encoder_Interface_Encode(encoder.get(), MR122, &sound.samples[index * frameSamples], frame, 0);
        file.append(reinterpret_cast<char *>(frame), size);
    }
    return frames > 0 && folders::writeFile(amrSavePath, file) ? frames : 0;
}

int CPVoiceConverter::amrToWav(const QString &amrPath, const QString &wavSavePath)
{
    QFile file(amrPath);
    // Reading the mark also moves the file on to its first frame, where decode() begins.
    if (!file.open(QIODevice::ReadOnly) || file.read(qstrlen(amrMagic)) != amrMagic)
        return 0;
    const std::vector<std::int16_t> samples = decode(file);
    return !samples.empty() && folders::writeFile(wavSavePath, wavFile(samples)) ? int(samples.size() / frameSamples)
                                                                                 : 0;
}

QByteArray CPVoiceConverter::wavFile(const std::vector<std::int16_t> &samples)
{
    const auto size = quint32(2 * samples.size());
    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    // What follows this number: 4 bytes for WAVE, 8 and 20 for the format chunk, 8 for the head of
    // the data, then the samples.
    out << 40 + size;
    out.writeRawData("WAVEfmt ", 8);
    // The format chunk has 20 bytes: 16 for the fields and 4 zeros as padding. The fields are PCM,
    // one channel, the rate, bytes a second, bytes a sample and bits a sample.
    out << quint32(20) << quint16(1) << quint16(1) << quint32(rate) << quint32(2 * rate) << quint16(2) << quint16(16)
        << quint32(0);
    out.writeRawData("data", 4);
    out << size;
    file.resize(file.size() + size);
    qToLittleEndian<qint16>(samples.data(), std::ssize(samples), file.end() - size);
    return file;
}

QString CPVoiceConverter::twin(const QString &path, const char *extension)
{
    const QFileInfo file(path);
    // Only the last extension is exchanged: "a.b.amr" becomes "a.b.wav".
    return file.dir().filePath(file.completeBaseName() + '.' + extension);
}
