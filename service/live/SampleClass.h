#pragma once

#include <QJsonObject>
#include <QProcess>
#include <QTimer>

struct mosquitto;

namespace service {

/// One class of the service's own, on the air for as long as this lives: ffmpeg publishes its recording round and
/// round, and other viewers say their piece.
class SampleClass
{
public:
    struct Addresses {
        QString recording, stream;
        quint16 brokerPort;
    };

    SampleClass(const QJsonObject &room, const Addresses &addresses);
    ~SampleClass();

private:
    void publish(const Addresses &addresses);
    void comment(const QJsonObject &room, quint16 brokerPort);

    QProcess teacher;
    std::unique_ptr<mosquitto, void (*)(mosquitto *)> viewers;
    QTimer chatter;
    qsizetype said = 0;
};

}
