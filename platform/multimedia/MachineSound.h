#pragma once

#include "platform/device/Hardware.h"

#include <QAudioSink>
#include <QAudioSource>
#include <QTimer>

QList<QAudioDevice> soundDevices(device::Kind kind);

/// What the real microphone and speaker share: the choice of the device, and the watch over it.
class MachineSound : public device::Hardware::Running
{
public:
    /// Also again, after it has stopped. False when there is no such device; one that Qt does not reach yet is tried
    /// again.
    virtual bool start() = 0;

protected:
    MachineSound(device::Kind kind, const device::SoundOptions &options, device::Hardware::Lost lost);

    // When a speaker has run dry, Qt asks the sound server to drain it and never takes that back. The answer may come
    // after the end, and must find it. And Qt handles events while it deletes one.
    struct EndLater {
        void operator()(auto *stream) const
        {
            stream->stop();
            QTimer::singleShot(std::chrono::seconds(10), stream, &QObject::deleteLater);
        }
    };

    /// Null when the machine has no such device.
    QAudioDevice present() const;
    virtual bool hasStopped() const = 0;
    qsizetype pieceBytes() const { return qsizetype(std::span(piece).size_bytes()); }
    char *pieceData() { return reinterpret_cast<char *>(piece.data()); }

    QAudioFormat format;
    std::vector<std::int16_t> piece;
    bool moved = true; // a piece has passed since the watch last looked

private:
    QList<QAudioDevice> wanted() const;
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
    bool start() override;

private:
    bool hasStopped() const override { return source->state() == QAudio::StoppedState; }
    void take(const QByteArray &bytes);

    device::Heard heard;
    QByteArray waiting;
    std::unique_ptr<QAudioSource, EndLater> source;
};

class MachineSpeaker : public MachineSound
{
public:
    MachineSpeaker(const device::SoundOptions &options, device::Fill fill, device::Hardware::Lost lost);
    bool start() override;

private:
    bool hasStopped() const override { return sink->state() == QAudio::StoppedState; }
    void feed();

    device::Fill fill;
    qsizetype unwritten = 0; // of the piece
    std::unique_ptr<QAudioSink, EndLater> sink;
    QIODevice *line = nullptr; // the sink's, while that has not stopped
    QTimer feeder;
};
