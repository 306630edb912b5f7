#include "classroom/ui/media/BKAudioSendEngine.h"

#include "platform/device/Microphone.h"

#include <QGuiApplication>

BKAudioSendEngine &BKAudioSendEngine::shareAuidoSendEngine()
{
    static BKAudioSendEngine &engine = *new BKAudioSendEngine; // for good: engines may end later than statics do
    return engine;
}

BKAudioSendEngine::BKAudioSendEngine()
{
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &BKAudioSendEngine::applicationStateChanged);
}

bool BKAudioSendEngine::start()
{
    const device::Heard heard = [sink = audioDataSender, organizer = isSelfOrgnizer](media::SampleSpan samples) {
        if (sink)
            sink->OnRecordData(samples, organizer);
    };
    return microphone.open([heard](device::Failed failed) {
        return std::make_shared<device::Microphone>(device::SoundOptions{.pieceMs = 60}, heard, std::move(failed));
    });
}

// A window that has only lost the focus is not in the background: a restart would cut a word.
void BKAudioSendEngine::applicationStateChanged(Qt::ApplicationState state)
{
    if (state == Qt::ApplicationSuspended || state == Qt::ApplicationHidden)
        isBackGround = true;
    else if (state == Qt::ApplicationActive && std::exchange(isBackGround, false))
        microphone.reopen();
}
