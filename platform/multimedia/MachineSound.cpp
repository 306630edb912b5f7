#include "platform/multimedia/MachineSound.h"

#include "platform/multimedia/SoundServer.h"

#include <QMediaDevices>

using namespace device;

QList<QAudioDevice> soundDevices(Kind kind)
{
    if (!SoundServer::hasBeenReached())
        return {};
    return kind == Kind::microphone ? QMediaDevices::audioInputs() : QMediaDevices::audioOutputs();
}

MachineSound::MachineSound(Kind kind, const SoundOptions &options, Hardware::Lost lost)
    : piece(options.pieceSize()), kind(kind), name(options.name), lost(std::move(lost))
{
    format.setSampleRate(options.rate);
    format.setChannelCount(options.channels);
    format.setSampleFormat(QAudioFormat::Int16);
    connect(&watch, &QTimer::timeout, this, &MachineSound::check);
    watch.start(250);
}

// Qt also lists what went while the sound server was away, and would wait for ever for that to open. What it calls the
// default was so when the device came, and of microphones never.
QAudioDevice MachineSound::present() const
{
    constexpr int patience = 10; // seconds: a server is busy while it wakes a headset, or the machine swaps
    const QList<QAudioDevice> all = wanted();
    for (const QByteArray &id : SoundServer::devices(patience))
        if (const auto found = std::ranges::find(all, id, &QAudioDevice::id); found != all.end())
            return *found;
    return {};
}

QList<QAudioDevice> MachineSound::wanted() const
{
    QList<QAudioDevice> all = soundDevices(kind);
    all.removeIf([this](const QAudioDevice &one) { return !name.isEmpty() && one.description() != name; });
    return all;
}

// The sound server moves a stream to another device by itself, and Qt reports none of the ways in which it can end.
void MachineSound::check()
{
    constexpr int patience = 16; // a headset on Bluetooth takes seconds to wake, and Qt to reach a server that is back
    idleChecks = std::exchange(moved, false) ? 0 : idleChecks + 1;
    if (idleChecks > patience || wanted().isEmpty())
        lost();
    else if (hasStopped())
        start();
}

MachineMicrophone::MachineMicrophone(const SoundOptions &options, Heard heard, Hardware::Lost lost)
    : MachineSound(Kind::microphone, options, std::move(lost)), heard(std::move(heard))
{
}

bool MachineMicrophone::start()
{
    const QAudioDevice device = present();
    if (device.isNull())
        return false;
    source.reset(new QAudioSource(device, format));
    source->setBufferSize(format.bytesForDuration(soundBufferMs * 1000));
    if (QIODevice *line = source->start())
        connect(line, &QIODevice::readyRead, this, [=, this] { take(line->readAll()); });
    return true;
}

void MachineMicrophone::take(const QByteArray &bytes)
{
    waiting += bytes;
    while (waiting.size() >= pieceBytes()) {
        std::copy_n(waiting.constData(), pieceBytes(), pieceData());
        waiting.remove(0, pieceBytes());
        moved = true;
        heard(piece);
    }
}

MachineSpeaker::MachineSpeaker(const SoundOptions &options, Fill fill, Hardware::Lost lost)
    : MachineSound(Kind::speaker, options, std::move(lost)), fill(std::move(fill))
{
    connect(&feeder, &QTimer::timeout, this, &MachineSpeaker::feed);
    feeder.setTimerType(Qt::PreciseTimer);
}

bool MachineSpeaker::start()
{
    const QAudioDevice device = present();
    if (device.isNull())
        return false;
    sink.reset(new QAudioSink(device, format));
    sink->setBufferSize(format.bytesForDuration(soundBufferMs * 1000));
    line = sink->start();
    feeder.start(soundBufferMs / 4);
    return true;
}

void MachineSpeaker::feed()
{
    const auto hasRoom = [this] { return sink->state() != QAudio::StoppedState && sink->bytesFree() > 0; };
    while (hasRoom()) {
        if (unwritten == 0) {
            std::ranges::fill(piece, 0);
            fill(piece);
            unwritten = pieceBytes();
        }
        if (!hasRoom()) // writing to a sound server that has gone meanwhile would lock up Qt, and this thread, for good
            return;
        const qint64 written = line->write(pieceData() + pieceBytes() - unwritten, unwritten);
        if (written <= 0)
            return;
        unwritten -= written;
        moved = true;
    }
}
