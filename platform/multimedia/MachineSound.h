#pragma once

#include "platform/device/Hardware.h"

#include <QAudioSink>
#include <QAudioSource>
#include <QTimer>

QList<QAudioDevice> soundDevices(device::Kind kind);

/// What the real microphone and speaker share: the choice of the device, and the watch over it.
class MachineSound : public device::Hardware::Running
{
protected:
    MachineSound(device::Kind kind, const device::SoundOptions &options, device::Hardware::Lost lost);

    /// Null when the machine has no such device.
    QAudioDevice chosen() const;
    qsizetype pieceBytes() const { return qsizetype(std::span(piece).size_bytes()); }
    char *pieceData() { return reinterpret_cast<char *>(piece.data()); }

    QAudioFormat format;
    std::vector<std::int16_t> piece;
    bool moved = true; // a piece has passed since the watch last looked

private:
    void check();

    device::Kind kind;
    QString name;
    device::Hardware::Lost lost;
    QTimer watch;
    int idleChecks = 0;
};

class MachineMicrophone : public MachineSound
{
public:
    MachineMicrophone(const device::SoundOptions &options, device::Heard heard, device::Hardware::Lost lost);
    bool start();

private:
    void take(const QByteArray &bytes);

    device::Heard heard;
    QByteArray waiting;
    QAudioSource source;
};

class MachineSpeaker : public MachineSound
{
public:
    MachineSpeaker(const device::SoundOptions &options, device::Fill fill, device::Hardware::Lost lost);
    ~MachineSpeaker() override;
    bool start();

private:
    void feed(QIODevice &line);

    device::Fill fill;
    qsizetype unwritten = 0; // of the piece
    std::unique_ptr<QAudioSink> sink;
    QTimer feeder;
};
