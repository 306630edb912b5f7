#include "platform/multimedia/SoundServer.h"

#include <QAbstractEventDispatcher>
#include <QAudioDevice>
#include <QChildEvent>
#include <QMediaDevices>
#include <QTimer>

#include <pulse/pulseaudio.h>

QByteArrayList SoundServer::devices(int seconds)
{
    QByteArrayList found;
    const auto note = [](pa_context *, const auto *device, int, void *names) {
        if (device)
            static_cast<QByteArrayList *>(names)->append(device->name);
    };
    const auto notePreferred = [](pa_context *, const pa_server_info *server, void *names) {
        if (server)
            *static_cast<QByteArrayList *>(names) << server->default_sink_name << server->default_source_name;
    };
    const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> loop(pa_mainloop_new(), pa_mainloop_free);
    const std::unique_ptr<pa_context, decltype(&pa_context_unref)> link(
        pa_context_new(pa_mainloop_get_api(loop.get()), "Tovani"), pa_context_unref);
    const auto state = [&] { return pa_context_get_state(link.get()); };
    // The library itself would wait half a minute for each answer.
    bool isSilent = false;
    const auto giveUp = [](pa_mainloop_api *, pa_time_event *, const timeval *, void *silent) {
        *static_cast<bool *>(silent) = true;
    };
    pa_context_rttime_new(link.get(), pa_rtclock_now() + seconds * PA_USEC_PER_SEC, giveUp, &isSilent);
    pa_context_connect(link.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr);
    while (PA_CONTEXT_IS_GOOD(state()) && state() != PA_CONTEXT_READY && !isSilent)
        pa_mainloop_iterate(loop.get(), true, nullptr);
    if (state() != PA_CONTEXT_READY)
        return {};
    for (pa_operation *question : {pa_context_get_server_info(link.get(), notePreferred, &found),
                                   pa_context_get_sink_info_list(link.get(), note, &found),
                                   pa_context_get_source_info_list(link.get(), note, &found)}) {
        while (pa_operation_get_state(question) == PA_OPERATION_RUNNING && !isSilent)
            pa_mainloop_iterate(loop.get(), true, nullptr);
        pa_operation_unref(question);
    }
    pa_context_disconnect(link.get());
    return isSilent ? QByteArrayList() : found;
}

bool SoundServer::hasBeenReached()
{
    static const SoundServer &server = *new SoundServer; // for good, as its thread ends before statics do
    return server.isReached;
}

SoundServer::SoundServer()
{
    QAbstractEventDispatcher::instance()->installEventFilter(this);
    const auto reach = [this] {
        QMediaDevices::audioOutputs();
        isReached = true;
    };
    if (devices().isEmpty())
        QTimer::singleShot(std::chrono::seconds(3), this, reach);
    else
        reach();
}

// The dispatcher owns the timers of QTimer::singleShot(), Qt's own among them. One that is held comes again after the
// same time.
bool SoundServer::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::ChildAdded)
        static_cast<QChildEvent *>(event)->child()->installEventFilter(this);
    return event->type() == QEvent::Timer && devices().isEmpty();
}
